#include "game/tracking/display_resolution.h"

#include "engine/base/log.h"
#include "engine/program/window.h"

namespace Lumora {

DisplayResolutionManager DisplayResolutionManager::instance;

namespace {
class WindowDisplay : public IDisplay {
    Resolution FullSize() override {
        const engine::vec2 size = engine::MainWindow()->DisplaySize();
        return {int(size.x), int(size.y)};
    }
    bool IsFullScreen() override { return engine::MainWindow()->IsFullScreen(); }
    void SetResolution(Resolution resolution) override {
        engine::MainWindow()->SetFullScreen(resolution.width, resolution.height);
    }
};
}  // namespace

IDisplay* DisplayResolutionManager::Display() const {
    static WindowDisplay windowDisplay;
    return display ? display : engine::MainWindow() ? &windowDisplay : nullptr;
}

void DisplayResolutionManager::SetFixedResolution(int height) {
    fixedHeight_ = height;
    UpdateResolution();
}
void DisplayResolutionManager::EnterPerformanceMode() {
    ++performanceModeCount_;
    UpdateResolution();
}
void DisplayResolutionManager::ExitPerformanceMode() {
    performanceModeCount_ = std::max(0, performanceModeCount_ - 1);
    UpdateResolution();
}

void DisplayResolutionManager::UpdateResolution() {
    if (!Display()) return;
    if (original_.width == 0 || original_.height == 0) original_ = Display()->FullSize();
    if (fixedHeight_ != 0) return SetResolutionByHeight(fixedHeight_);
    if (performanceModeCount_ < 1) {
        if (original_.width == 0 || original_.height == 0)
            engine::LogError("Cannot restore to original resolution as data is not available ({0}, {1}).",
                             original_.width, original_.height);
        else
            SetResolutionByHeight(original_.height);
        return;
    }
    if (PreprocessorSymbols::switches.IsHalixLumoraPmRes720) return SetResolutionByHeight(720);
    if (PreprocessorSymbols::switches.IsHalixLumoraPmRes1080) return SetResolutionByHeight(1080);
    auto& options = GlobalOptions::Shared().performanceModeOptions;
    int height = int(std::lrint(options.maxRatio * float(original_.height)));  // halves to even
    height = std::min(std::max(height, options.minHeight), options.maxHeight);
    SetResolutionByHeight(std::min(original_.height, height));
}

void DisplayResolutionManager::SetResolutionByHeight(int height) {
    if (original_.width == 0 || original_.height == 0) {
        engine::LogError("Original width/height not available ({0}, {1}). Cannot set new resolution.", original_.width,
                         original_.height);
        return;
    }
    int width = int(std::lrint(float(height) * float(original_.width) / float(original_.height)));
    engine::LogInfo("Set resolution to {0}x{1}, PM count = {2}", width, height, performanceModeCount_);
    if (Display()->IsFullScreen()) Display()->SetResolution({width, height});
}

// Linux has no one settings page for all desktops, and no low-latency switch for televisions.
void NativeBindings::OpenSettings() {
    engine::LogInfo("OpenSettings not support for this platform");
}
void NativeSettingManager::ApplyPlatformSpecificSetting() {}

}  // namespace Lumora
