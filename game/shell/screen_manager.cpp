#include "game/shell/screen_manager.h"

#include "engine/input/input.h"
#include "engine/program/window.h"
#include "game/playerdata/player_data_manager.h"

template struct engine::Registered<Durazi::ScreenManager>;

namespace Durazi {

using ScreenConfig = ScreenManager::ScreenConfig;
using Resolution = ScreenManager::Resolution;

ScreenConfig ScreenConfig::Create(Resolution native) {
    return {"main", {native}, {native}};
}
const std::vector<Resolution>& ScreenConfig::GetAvailableResolutions(DisplayMode displayMode) const {
    if (displayMode == DisplayMode::FullScreen) return fullScreenResolutions;
    if (displayMode == DisplayMode::Windowed) return windowedResolutions;
    throw std::out_of_range("displayMode");
}
std::pair<int, Resolution> ScreenConfig::GetOptimalResolution(DisplayMode displayMode, Resolution wanted) const {
    auto& all = GetAvailableResolutions(displayMode);
    const auto fits = [wanted](Resolution r) { return r.width >= wanted.width && r.height >= wanted.height; };
    const auto found = std::find_if(all.rbegin(), all.rend(), fits);
    const auto chosen = found == all.rend() ? all.rbegin() : found;
    return {int(all.rend() - chosen) - 1, *chosen};
}
Resolution ScreenConfig::GetDefaultResolution(DisplayMode displayMode) const {
    GetAvailableResolutions(displayMode);  // refuses what is no mode
    return defaultRecommendedResolution;
}

void ScreenManager::OnStart() {
    const engine::Window* window = engine::MainWindow();
    if (!window) return;
    const engine::vec2 native = window->DisplaySize();
    screenConfigProperty_.Set(ScreenConfig::Create({int(native.x), int(native.y)}));
}

// The window has just followed F11. The game keeps to that from now on.
void ScreenManager::OnUpdate() {
    const engine::Window* window = engine::MainWindow();
    if (!window || !engine::Inputs().WentDown(engine::Key::F11)) return;
    auto& player = *PlayerDataManager::Instance();
    const auto mode = window->IsFullScreen() ? DisplayMode::FullScreen : DisplayMode::Windowed;
    player.displayMode.Set(mode);
    player.ScopedPlayerPreferenceModification([mode](auto& preference) { preference.displayMode = mode; });
}

void ScreenManager::TrySetResolution(DisplayMode displayMode, Resolution wanted) const {
    auto& config = screenConfigProperty_.Get();
    engine::Window* window = engine::MainWindow();
    if (!config || !window) return;
    const Resolution best = config->GetOptimalResolution(displayMode, wanted).second;
    if (displayMode == DisplayMode::Windowed) {
        if (window->IsFullScreen()) window->SetFullScreen(false);  // as large as the player made it
    } else if (!window->IsFullScreen() || window->Size() != engine::vec2(best.width, best.height)) {
        window->SetFullScreen(best.width, best.height);
    }
}

void ScreenManager::ApplyPreference() const {
    auto& config = screenConfigProperty_.Get();
    if (!config) return;
    auto& player = *PlayerDataManager::Instance();
    const DisplayMode mode = player.displayMode.Get();
    const auto saved = player.PlayerPreference().resolutionConfigs.GetResolution(config->displayInfoName, mode);
    TrySetResolution(mode, saved.value_or(config->GetDefaultResolution(mode)));
}

}  // namespace Durazi
