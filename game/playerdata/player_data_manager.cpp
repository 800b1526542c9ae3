#include "game/playerdata/player_data_manager.h"

#include "engine/async/service.h"
#include "game/core/audio_mixer_utils.h"
#include "game/core/edition.h"
#include "game/tracking/device_profile.h"

template struct engine::Registered<Durazi::PlayerDataManager>;

namespace Durazi {

struct DefaultFile {
    engine::SaveFile file{"player_data.json"};
};

static const std::string debugSettingsDataKey = "debugSettingsData";

void PlayerDataManager::OnCreate() {
    Singleton::OnCreate();
    ForEach(*this, musicVolume.Values(), AudioMixerUtils::SetMusicVolume).Forget();
    ForEach(*this, sfxVolume.Values(), AudioMixerUtils::SetSfxVolume).Forget();
}

bool PlayerDataManager::UseTvBehaviour() {
    return PlatformUtils::IsOnTv() || Lumora::Device::Config().IsTV() || PlatformUtils::IsOnBrevantTv() ||
           PlatformUtils::IsOnMarvane();
}
bool PlayerDataManager::UseMacOrPcBehaviour() {
    return PlatformUtils::IsProdBuildOnMacOrPC() || PlatformUtils::IsSteam();
}
bool PlayerDataManager::UseBrevantTvBehaviour() {
    return PlatformUtils::IsOnBrevantTv();
}
bool PlayerDataManager::UseMarvaneBehaviour() {
    return PlatformUtils::IsOnMarvane();
}
PlatformCategory PlayerDataManager::GetPlatformCategory() {
    if (UseMacOrPcBehaviour()) return PlatformCategory::Steam;
    if (PlatformUtils::IsOnMarvane()) return PlatformCategory::Marvane;
    if (PlatformUtils::IsOnBrevantTv()) return PlatformCategory::Brevant;
    if (PlatformUtils::IsOnOstrel()) return PlatformCategory::Ostrel;
    return PlatformCategory::Mobile;
}

engine::SaveFile& PlayerDataManager::DefaultSaveFile() {
    return engine::Service<DefaultFile>().file;
}
static const std::string playerPreferenceDataKey = "playerPreferenceData";

PlayerPreference& PlayerDataManager::PlayerPreference() {
    if (!playerPreference_) {
        try {
            auto json = DefaultSaveFile().Load(playerPreferenceDataKey);
            playerPreference_ = json ? engine::FromJson<Durazi::PlayerPreference>(*json) : Durazi::PlayerPreference();
        } catch (const std::exception& error) {
            engine::LogWarning("The settings could not be read: {0}", error.what());
            playerPreference_.emplace();
        }
    }
    return *playerPreference_;
}
void PlayerDataManager::SavePlayerPreference() {
    DefaultSaveFile().Save(playerPreferenceDataKey, engine::ToJson(PlayerPreference()));
}
const BeatmapUnlockData& PlayerDataManager::BeatmapUnlocks() const {
    if (!beatmapUnlockData_) beatmapUnlockData_ = BeatmapUnlockData::Load();
    return *beatmapUnlockData_;
}

PlayerDataManager::RatingChange PlayerDataManager::InsertPlayRecordToBestRatingRecord(const PlayRecord& play) const {
    RatingChange change{0, play.gameModeType == GameModeType::Catch ? catchRatingRecords : slashRatingRecords};
    if (ratingConfig)
        change.ratingDelta = change.records.InsertRatingRecord(play.gameModeType, play.difficulty, play.musicInfoId,
                                                               SongRecord::CalculateRating(play, *ratingConfig),
                                                               ratingConfig->accountableSongs);
    return change;
}

void PlayerDataManager::SaveDebugSettings() {
    DefaultSaveFile().Save(debugSettingsDataKey, engine::ToJson(debugSettings));
}
void PlayerDataManager::LoadDebugSettings() {
    DebugSettings loaded;
    try {
        if (auto json = DefaultSaveFile().Load(debugSettingsDataKey)) engine::ReadJson(loaded, *json);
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
