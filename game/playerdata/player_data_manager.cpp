#include "game/playerdata/player_data_manager.h"

#include "game/core/audio_mixer_utils.h"
#include "game/core/edition.h"
#include "game/tracking/device_profile.h"

template struct engine::Registered<Durazi::PlayerDataManager>;

namespace Durazi {

using namespace PlatformUtils;

static const std::string debugSettingsDataKey = "debugSettingsData";

void PlayerDataManager::OnCreate() {
    Singleton::OnCreate();
    ForEach(*this, musicVolume.Values(), AudioMixerUtils::SetMusicVolume).Forget();
    ForEach(*this, sfxVolume.Values(), AudioMixerUtils::SetSfxVolume).Forget();
}

bool PlayerDataManager::UseTvBehaviour() {
    return IsOnTv() || Lumora::Device::Config().IsTV() || IsOnBrevantTv() || IsOnMarvane();
}
bool PlayerDataManager::UseMacOrPcBehaviour() {
    return IsProdBuildOnMacOrPC() || IsSteam();
}
bool PlayerDataManager::UseBrevantTvBehaviour() {
    return IsOnBrevantTv();
}
bool PlayerDataManager::UseMarvaneBehaviour() {
    return IsOnMarvane();
}
PlatformCategory PlayerDataManager::GetPlatformCategory() {
    if (UseMacOrPcBehaviour()) return PlatformCategory::Steam;
    if (IsOnMarvane()) return PlatformCategory::Marvane;
    if (IsOnBrevantTv()) return PlatformCategory::Brevant;
    if (IsOnOstrel()) return PlatformCategory::Ostrel;
    return PlatformCategory::Mobile;
}

void PlayerDataManager::SaveDebugSettings() {
    saveFile_.Save(debugSettingsDataKey, engine::ToJson(debugSettings));
}
void PlayerDataManager::LoadDebugSettings() {
    DebugSettings loaded;
    try {
        if (auto json = saveFile_.Load(debugSettingsDataKey)) engine::ReadJson(loaded, *json);
    } catch (const std::exception&) {  // a record that can't be read counts as none
        loaded = {};
    }
    debugSettings = loaded;
}
void PlayerDataManager::ResetDebugSettings() {
    debugSettings = {};
    SaveDebugSettings();
}

}  // namespace Durazi
