// The display that the game is on: which resolutions it has, and how the game fills it.
#pragma once
#include "game/core/singleton.h"
#include "game/playerdata/records/player_preference.h"

namespace Durazi {

class ScreenManager final : public Singleton<ScreenManager> {
public:
    using Resolution = ResolutionConfigs::ResolutionStruct;

    struct ScreenConfig {
        static constexpr Resolution defaultRecommendedResolution{1920, 1080};

        std::string displayInfoName;  // under which the player's resolutions are saved
        std::vector<Resolution> fullScreenResolutions, windowedResolutions;

        static ScreenConfig Create(Resolution native);
        const std::vector<Resolution>& GetAvailableResolutions(DisplayMode displayMode) const;
        // The last one that is at least as large as this, or the last of all; with its index.
        std::pair<int, Resolution> GetOptimalResolution(DisplayMode displayMode, Resolution wanted) const;
        Resolution GetDefaultResolution(DisplayMode displayMode) const;
        bool operator==(const ScreenConfig&) const = default;
    };

    void OnStart() override;
    void OnUpdate() override;

    // None until there is a window.
    const engine::Property<std::optional<ScreenConfig>>& ScreenConfigProperty() const { return screenConfigProperty_; }
    void TrySetResolution(DisplayMode displayMode, Resolution wanted) const;
    void ApplyPreference() const;  // what the player has chosen for this display

private:
    engine::Property<std::optional<ScreenConfig>> screenConfigProperty_;
};

}  // namespace Durazi
