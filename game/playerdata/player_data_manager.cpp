#include "game/playerdata/player_data_manager.h"

#include "engine/async/service.h"
#include "game/playerdata/audio_mixer_utils.h"

template struct engine::Registered<Durazi::PlayerDataManager>;

namespace Durazi {

struct DefaultFile {
    engine::SaveFile file{"player_data.json"};
};

void PlayerDataManager::Fields(engine::FieldList& f) {
    FIELDS(f, Optional(sharedConfigs));
}
void PlayerDataManager::OnCreate() {
    Singleton::OnCreate();
    if (sharedConfigs) {
        rewardJourneyConfigs = sharedConfigs->rewardJourneyConfigs;
        ratingConfig = sharedConfigs->ratingConfig;
    }
    ForEach(*this, musicVolume.Values(), AudioMixerUtils::SetMusicVolume).Forget();
    ForEach(*this, sfxVolume.Values(), AudioMixerUtils::SetSfxVolume).Forget();
}

engine::SaveFile& PlayerDataManager::DefaultSaveFile() {
    return engine::Service<DefaultFile>().file;
}
void PlayerDataManager::SaveJson(const std::string& key, std::string json) {
    try {
        DefaultSaveFile().Save(key, std::move(json));
    } catch (const std::runtime_error& error) {
        engine::LogError("{0}", error.what());
    }
}

static const std::string playerPreferenceDataKey = "playerPreferenceData";
PlayerPreference& PlayerDataManager::PlayerPreference() {
    if (!playerPreference_) playerPreference_ = LoadRecord<Durazi::PlayerPreference>(playerPreferenceDataKey);
    return *playerPreference_;
}
void PlayerDataManager::SavePlayerPreference() {
    SaveRecord(playerPreferenceDataKey, PlayerPreference());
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

static const std::string debugSettingsDataKey = "debugSettingsData";
void PlayerDataManager::SaveDebugSettings() {
    SaveRecord(debugSettingsDataKey, debugSettings);
}
void PlayerDataManager::LoadDebugSettings() {
    debugSettings = LoadRecord<DebugSettings>(debugSettingsDataKey);
}
void PlayerDataManager::ResetDebugSettings() {
    debugSettings = {};
    SaveDebugSettings();
}

}  // namespace Durazi
