// What the game knows of its player, in one place that nearly every screen reads. It grows with the records it holds.
#pragma once
#include "engine/base/log.h"
#include "engine/base/storage.h"
#include "engine/objects/json.h"
#include "game/content/edition_behaviour.h"
#include "game/core/debug_settings.h"
#include "game/core/singleton.h"
#include "game/playerdata/records/beatmap_unlock_data.h"
#include "game/playerdata/records/player_preference.h"
#include "game/playerdata/records/reward_journey.h"
#include "game/playerdata/records/song_record_data.h"

namespace Durazi {

class PlayerDataManager final : public Singleton<PlayerDataManager>, public EditionBehaviour {
public:
    engine::Asset<SharedConfigs> sharedConfigs;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    DebugSettings debugSettings = DebugSettings::AtStart();
    engine::Property<float> masterVolume{1}, musicVolume{1}, sfxVolume{0.7f};  // 0 to 1
    engine::Property<int> PlayerStarCount;
    struct AppViewState {  // what the menus show
        engine::Property<GameModeType> selectedGameMode;
    };
    AppViewState appViewState;

    Durazi::PlayerPreference& PlayerPreference();  // read from the save file when first asked for
    void SavePlayerPreference();

    engine::Property<int> playerExperience, finalRating;  // the final rating is that of both modes together
    engine::Property<AvatarType> avatarType;              // player 1's
    SongRecordData songRecordData;                        // the player's bests
    BestRatingRecords catchRatingRecords, slashRatingRecords;
    std::optional<RewardJourneyConfigs> rewardJourneyConfigs;  // from the shared configuration, as is the next one
    std::optional<RatingConfig> ratingConfig;
    // What a play would change. Nothing is changed before it has been saved.
    struct RatingChange {
        int ratingDelta = 0;
        BestRatingRecords records;  // of the play's mode
    };
    RatingChange InsertPlayRecordToBestRatingRecord(const PlayRecord& playRecord) const;
    const BeatmapUnlockData& BeatmapUnlocks() const;  // read from the save file when first asked for

    // The developer's switches are kept for whoever examines the file: no start reads them back.
    void SaveDebugSettings();
    void LoadDebugSettings();
    void ResetDebugSettings();

    static engine::SaveFile& DefaultSaveFile();
    // A new record when none is stored, or none that can be read, which is logged.
    template <class T>
    static T LoadRecord(const std::string& key) {
        try {
            if (auto json = DefaultSaveFile().Load(key)) return engine::FromJson<T>(*json);
        } catch (const std::exception& error) {
            engine::LogWarning("The record '{0}' could not be read: {1}", key, error.what());
        }
        return {};
    }
    // A full disk is logged and stops nothing: the record lives on in memory, and the next save writes it too.
    template <class T>
    static void SaveRecord(const std::string& key, const T& record) {
        SaveJson(key, engine::ToJson(record));
    }

private:
    static void SaveJson(const std::string& key, std::string json);

    std::optional<Durazi::PlayerPreference> playerPreference_;
    mutable std::shared_ptr<BeatmapUnlockData> beatmapUnlockData_;
};

}  // namespace Durazi
