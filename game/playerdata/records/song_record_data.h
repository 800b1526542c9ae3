// The bests of all songs, spread over buckets so that they can be stored and sent one by one.
#pragma once
#include <map>

#include "game/playerdata/records/best_records.h"

namespace Durazi {

// Of a chart, as small marks on covers show it.
enum class ClearDotState { Unavailable, NotCleared, Cleared, FullCombo, AllPerfect };

struct SongRecordBucket {
    std::vector<SongRecord> songRecordList;  // by song id, one for each

    int UpperBound(std::string_view musicInfoId) const;  // the place of the first song with a greater id
    const SongRecord* GetSongRecord(std::string_view musicInfoId) const;
    SongRecord& GetOrCreateSongRecord(std::string_view musicInfoId);
    int AllPerfectCount() const;
    int FullComboCount() const;
    int ClearCount() const;

    bool operator==(const SongRecordBucket&) const = default;
    void Fields(engine::FieldList& f) { f("l", songRecordList); }
};

class SongRecordData {
public:
    static constexpr int buckets = 17;
    static constexpr const char* titleDataKey = "songRecordData";
    static int GetHashedMusicInfoId(std::string_view musicInfoId);
    static std::string GetBucketTitleKey(int index);
    static const std::vector<std::string>& AllBucketTitleKeys();

    // Asking for a song leaves an empty bucket behind, and asking for a best record an empty song.
    const SongRecord* GetSongRecord(std::string_view musicInfoId);
    SongRecord& GetOrCreateSongRecord(std::string_view musicInfoId);
    const AllTimeBestRecord* GetAllTimeBestRecord(std::string_view musicInfoId, GameModeType mode,
                                                  BeatmapDifficulty difficulty);
    const AllTimeBestRecord* GetSingleAllTimeBestRecord(std::string_view musicInfoId, GameModeType mode);
    void SetAllTimeBestRecord(std::string_view musicInfoId, const AllTimeBestRecord& allTimeBestRecord);
    SongRecord::ChangeRecord UpdateOrCreateAllTimeBest(std::string_view musicInfoId, const PlayRecord& playRecord);

    std::map<BeatmapDifficulty, GameStatsGrade> GetGradesForMusic(std::string_view musicInfoId, GameModeType mode);
    std::map<BeatmapDifficulty, ClearDotState> GetDotStatesForMusic(std::string_view musicInfoId, GameModeType mode);
    std::map<std::string, float> GetAllAccuraciesForModeAndDifficulty(GameModeType mode,
                                                                      BeatmapDifficulty difficulty) const;
    std::vector<RatingConfig::SongBest> GetAllAllTimeBestRecordForMode(GameModeType mode) const;

    const std::vector<std::optional<SongRecordBucket>>& SongBucketList() const { return bucketList_; }
    std::vector<const SongRecordBucket*> SongBucketNonNullList() const;

    bool operator==(const SongRecordData&) const = default;
    void Fields(engine::FieldList& f) { f("srbmii", bucketList_); }
    void Loaded();  // puts misplaced songs where they belong

private:
    SongRecordBucket& BucketOf(std::string_view musicInfoId);
    std::vector<std::optional<SongRecordBucket>> bucketList_{buckets};
};

}  // namespace Durazi
