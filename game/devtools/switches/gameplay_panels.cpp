#include "game/devtools/switches/gameplay_panels.h"

#include "engine/ui/text.h"
#include "game/gameplay/game_time.h"
#include "game/playerdata/player_data_manager.h"
#include "game/setup/game_setup_controller.h"

template struct engine::Registered<Durazi::GameplayDebugInfoPanel>;
template struct engine::Registered<Durazi::DebugController>;
template struct engine::Registered<Durazi::DebugResultDataAsset>;

namespace Durazi {

// ---- the song's time

void GameplayDebugInfoPanel::Fields(engine::FieldList& f) {
    FIELDS(f, gameTimeSection, gameTimeLabel, gameTimeController);
}
void GameplayDebugInfoPanel::OnStart() {
    shouldUpdateTime_ = PlayerDataManager::Instance()->debugSettings.showGameplayTime;
    if (shouldUpdateTime_) gameTimeSection->SetActive(true);
}
void GameplayDebugInfoPanel::OnUpdate() {
    if (shouldUpdateTime_) gameTimeLabel->text = TimeText(gameTimeController->CurrentMusicHeardPlaybackTime());
}

// Before the song begins each part has its sign.
std::string GameplayDebugInfoPanel::TimeText(double seconds) {
    const auto padded = [](long long part, size_t digits) {
        const std::string text = std::to_string(std::abs(part));
        return (part < 0 ? "-" : "") + std::string(digits - std::min(digits, text.size()), '0') + text;
    };
    const long long all = std::llround(seconds * 1000);
    return padded(all / 60'000 % 60, 2) + ":" + padded(all / 1000 % 60, 2) + ":" + padded(all % 1000, 3);
}

// ---- the set-up

void DebugController::Fields(engine::FieldList& f) {
    FIELDS(f, gameSetupController);
    f.Operation("SkipSetup", &DebugController::SkipSetup);
}
void DebugController::SkipSetup() {
    gameSetupController->ForceSetupSuccess().Forget();
}

// ---- the result

void DebugResultDataAsset::Fields(engine::FieldList& f) {
    FIELDS(f, gameStats, achievements);
}
void DebugResultDataAsset::Loaded() {
    gameStats.badges = {};
    for (const SongBadge badge : achievements) gameStats.badges.Add(badge);
}
void DebugResultDataAsset::BeforeStoring() {
    achievements.clear();
    for (const int badge : gameStats.badges.GetValues()) achievements.push_back(SongBadge(badge));
}

}  // namespace Durazi
