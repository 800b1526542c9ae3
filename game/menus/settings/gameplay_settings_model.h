// What the gameplay settings try out: copies of the player's preferences. Volumes and display mode act while they are
// chosen; the record changes only with SaveTo.
#pragma once
#include "game/playerdata/player_data_manager.h"
#include "game/playerdata/records/player_preference.h"

namespace Durazi {

// Choices are the numbers of their enumerations; switches are 0 or 1.
class PlayerPreferenceViewModel final : public engine::Owner {
public:
    explicit PlayerPreferenceViewModel(PlayerDataManager& playerDataManager);
    void SaveTo(PlayerPreference& preference);  // in memory
    void Reset(GameModeType type);              // what this mode has of its own, and what both share

    engine::Property<OutputDeviceType> primaryOutputDevice;
    std::map<OutputDeviceType, engine::Property<double>> lanePlaybackDelays;  // seconds
    engine::Property<double>& LanePlaybackDelay(OutputDeviceType device);

    engine::Property<float> masterVolume, musicVolume, sfxVolume;
    engine::Property<int> displayMode;
    ResolutionConfigs& resolutionConfigs;  // the record's own: a resolution is chosen at once
    engine::Property<int> graphicsQualityTier, visualEffectsTier, enablePostProcessing, enableCameraShake;
    engine::Property<int> deviceCapabilityTier, cameraPreviewVisibility, enableTiltCheck, enableInGameWarning;
    engine::Property<float> catchNoteSpeed, catchNoteSize, catchBackgroundBrightness;
    engine::Property<float> slashNoteSpeed, slashNoteDistance, slashBackgroundBrightness;
    engine::Property<int> catchStickFigure, slashStickFigure, songProgress;

private:
    // Calls the function with each copy and the field that it was made of.
    template <class F>
    void ForEachCommon(F f);
    template <class F>
    void ForEachOf(GameModeType type, F f);
    template <class F>
    void ForEachFigure(F f);
};

}  // namespace Durazi
