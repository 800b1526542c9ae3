#include "game/menus/shop_settings/settings_views.h"

template struct engine::Registered<Durazi::GameplaySettingsView>;
template struct engine::Registered<Durazi::GameplaySettingsCalibrationView>;
template struct engine::Registered<Durazi::SettingsCameraInputView>;
template struct engine::Registered<Durazi::SkinsSettingsView>;
template struct engine::Registered<Durazi::OnBoardingSettingsCharacterView>;

namespace Durazi {

using ViewModel = GameplaySettingsPanelContainer::PlayerPreferenceViewModel;

static const std::map<OutputDeviceType, double PlayerPreference::*> delays = {
    {OutputDeviceType::BluetoothA2dp, &PlayerPreference::lanePlaybackDelayBluetoothA2dp},
    {OutputDeviceType::Headphones, &PlayerPreference::lanePlaybackDelayHeadphones},
    {OutputDeviceType::BluetoothLe, &PlayerPreference::lanePlaybackDelayBluetoothLe},
    {OutputDeviceType::Line, &PlayerPreference::lanePlaybackDelayLine},
    {OutputDeviceType::Hdmi, &PlayerPreference::lanePlaybackDelayHdmi},
    {OutputDeviceType::Dock, &PlayerPreference::lanePlaybackDelayDock},
    {OutputDeviceType::AirPlay, &PlayerPreference::lanePlaybackDelayAirPlay},
    {OutputDeviceType::Speaker, &PlayerPreference::lanePlaybackDelaySpeaker},
    {OutputDeviceType::Unknown, &PlayerPreference::lanePlaybackDelayUnknown}};

ViewModel::PlayerPreferenceViewModel(PlayerDataManager& playerDataManager) {
    for (auto& [output, delay] : delays) lanePlaybackDelays[output] = playerDataManager.PlayerPreference().*delay;
}
void ViewModel::SaveTo(PlayerPreference& preference) const {
    for (auto& [output, seconds] : lanePlaybackDelays) preference.*delays.at(output) = seconds;
}

}  // namespace Durazi
