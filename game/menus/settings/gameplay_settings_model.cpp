#include "game/menus/settings/gameplay_settings_model.h"

namespace Durazi {

using Record = PlayerPreference;

static const std::map<OutputDeviceType, double Record::*> delays = {
    {OutputDeviceType::BluetoothA2dp, &Record::lanePlaybackDelayBluetoothA2dp},
    {OutputDeviceType::Headphones, &Record::lanePlaybackDelayHeadphones},
    {OutputDeviceType::BluetoothLe, &Record::lanePlaybackDelayBluetoothLe},
    {OutputDeviceType::Line, &Record::lanePlaybackDelayLine},
    {OutputDeviceType::Hdmi, &Record::lanePlaybackDelayHdmi},
    {OutputDeviceType::Dock, &Record::lanePlaybackDelayDock},
    {OutputDeviceType::AirPlay, &Record::lanePlaybackDelayAirPlay},
    {OutputDeviceType::Speaker, &Record::lanePlaybackDelaySpeaker},
    {OutputDeviceType::Unknown, &Record::lanePlaybackDelayUnknown}};

template <class F>
void PlayerPreferenceViewModel::ForEachCommon(F f) {
    f(masterVolume, &Record::masterVolume);
    f(musicVolume, &Record::musicVolume);
    f(sfxVolume, &Record::sfxVolume);
    f(displayMode, &Record::displayMode);
    f(deviceCapabilityTier, &Record::deviceCapabilityTier);
    f(graphicsQualityTier, &Record::graphicsQualityTier);
    f(visualEffectsTier, &Record::visualEffectsTier);
    f(enableCameraShake, &Record::enableCameraShake);
    f(enablePostProcessing, &Record::enablePostProcessing);
    f(cameraPreviewVisibility, &Record::cameraPreviewVisibility);
    f(enableTiltCheck, &Record::enableTiltCheck);
    f(enableInGameWarning, &Record::enableInGameWarning);
    f(songProgress, &Record::shouldShowTimeProgress);
}
template <class F>
void PlayerPreferenceViewModel::ForEachOf(GameModeType type, F f) {
    if (type == GameModeType::Catch) {
        f(catchNoteSpeed, &Record::catchNoteSpeed);
        f(catchNoteSize, &Record::catchNoteSize);
        f(catchBackgroundBrightness, &Record::catchBackgroundBrightness);
    } else if (type == GameModeType::Slash) {
        f(slashNoteSpeed, &Record::slashNoteSpeed);
        f(slashNoteDistance, &Record::slashNoteDistance);
        f(slashBackgroundBrightness, &Record::slashBackgroundBrightness);
    } else {
        throw std::out_of_range("type");
    }
}
template <class F>
void PlayerPreferenceViewModel::ForEachFigure(F f) {
    f(catchStickFigure, &Record::catchStickFigureConfig);
    f(slashStickFigure, &Record::slashStickFigureConfig);
}

static auto CopyFrom(const Record& record) {
    return [&record]<class Copy, class Field>(engine::Property<Copy>& copy, Field Record::* field) {
        copy.Set(Copy(record.*field));
    };
}

PlayerPreferenceViewModel::PlayerPreferenceViewModel(PlayerDataManager& playerDataManager)
    : resolutionConfigs(playerDataManager.PlayerPreference().resolutionConfigs) {
    const Record& record = playerDataManager.PlayerPreference();
    for (auto& [output, delay] : delays) lanePlaybackDelays[output].Set(record.*delay);
    const auto copy = CopyFrom(record);
    ForEachCommon(copy);
    ForEachOf(GameModeType::Catch, copy);
    ForEachOf(GameModeType::Slash, copy);
    ForEachFigure(copy);

    auto& audio = DeviceAudioManager::Instance();
    primaryOutputDevice.Set(audio.PrimaryOutputDevice());
    audio.onPrimaryOutputDeviceUpdated.Add(*this, [this](OutputDeviceType device) { primaryOutputDevice.Set(device); });

    const auto toMode = [](int value) { return DisplayMode(value); };
    playerDataManager.BindTemporaryPreferences(masterVolume.Values(), musicVolume.Values(), sfxVolume.Values(),
                                               Map(displayMode.Values(), toMode), EndOf(*this));
    // A key changes the display mode as well.
    ForEach(*this, playerDataManager.displayMode.Changes(), [this](DisplayMode mode) {
        if (displayMode.Get() != int(mode)) displayMode.Set(int(mode));
    }).Forget();
}

engine::Property<double>& PlayerPreferenceViewModel::LanePlaybackDelay(OutputDeviceType device) {
    const auto delay = lanePlaybackDelays.find(device);
    if (delay == lanePlaybackDelays.end()) throw std::out_of_range("device");
    return delay->second;
}

void PlayerPreferenceViewModel::SaveTo(PlayerPreference& preference) {
    for (auto& [output, delay] : delays) preference.*delay = lanePlaybackDelays[output].Get();
    const auto save = [&preference]<class Copy, class Field>(engine::Property<Copy>& copy, Field Record::* field) {
        if constexpr (std::is_same_v<Field, bool>)
            preference.*field = copy.Get() > 0;
        else
            preference.*field = Field(copy.Get());
    };
    ForEachCommon(save);
    ForEachOf(GameModeType::Catch, save);
    ForEachOf(GameModeType::Slash, save);
    ForEachFigure(save);
}

void PlayerPreferenceViewModel::Reset(GameModeType type) {
    const Record fresh;
    ForEachOf(type, CopyFrom(fresh));
    resolutionConfigs.Reset();
    ForEachCommon(CopyFrom(fresh));
}

}  // namespace Durazi
