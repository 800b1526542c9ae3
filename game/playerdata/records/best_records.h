// The player's best result on every chart, and the skill rating that follows from them.
#pragma once
#include "game/playerdata/records/play_record.h"

namespace Durazi {

struct SongRecordBucket;

// The three numbers are bests of their own: they may come from different plays.
struct AllTimeBestRecord {
    GameModeType type = GameModeType::Slash;
    BeatmapDifficulty difficulty = BeatmapDifficulty::Easy;
    GameStatsGrade grade = GameStatsGrade::None;
    float accuracy = 0;  // percent
    int maxCombo = 0;
    BitVector badges;  // every one that was ever earned on this chart

    float CorrectedAccuracy() const;  // 100 for a chart that was once played all perfect
    bool operator==(const AllTimeBestRecord&) const = default;
    void Fields(engine::FieldList& f) {
        f("t", type)("d", difficulty)("g", grade)("a", accuracy)("m", maxCombo)("b", badges);
    }
};

// How good an accuracy is, for the rating. The values from GradeSPlus on are 12 minus the play's grade.
enum class AccuracyGrade {
    GradeAP,
    Grade995,
    GradeSPlus,
    GradeS,
    GradeAPlus,
    GradeA,
    GradeBPlus,
    GradeB,
    GradeCPlus,
    GradeC,
    GradeD,
    GradeF
};

struct RatingFactor {
    AccuracyGrade accuracyGrade = AccuracyGrade::GradeAP;
    int factor = 0;
    bool operator==(const RatingFactor&) const = default;
    void Fields(engine::FieldList& f) { f("ag", accuracyGrade)("f", factor); }
};

struct MusicBeatmapInfo {  // the difficulty levels of a song's charts
    std::string musicInfoId;
    int catchEasy = 0, catchNormal = 0, catchHard = 0, slashEasy = 0, slashNormal = 0, slashHard = 0;
    bool operator==(const MusicBeatmapInfo&) const = default;
    void Fields(engine::FieldList& f) {
        f("m", musicInfoId)("ce", catchEasy)("cn", catchNormal)("ch", catchHard)("se", slashEasy)("sn", slashNormal);
        f("sh", slashHard);
    }
};

struct BestRatingRecords;

struct RatingConfig {
    std::vector<RatingFactor> factorMap;              // one for each accuracy grade
    int accountableSongs = 0;                         // how many charts count: the best ones
    std::vector<MusicBeatmapInfo> musicBeatmapInfos;  // by song id

    static AccuracyGrade AccuracyToGrade(GameStatsGrade grade, float accuracy, const BitVector& badges);
    int GetFactor(AccuracyGrade accuracyGrade) const;  // throws when the configuration lacks it
    int GetDifficultyLevel(GameModeType mode, BeatmapDifficulty difficulty,
                           std::string_view musicInfoId) const;  // or -1
    int CalculateRating(int difficultyLevel, float accuracy, GameStatsGrade grade, const BitVector& badges) const;
    using SongBest = std::pair<std::string, AllTimeBestRecord>;  // with the song's id
    BestRatingRecords CalculateRatingFromAllTimeBestRecords(const std::vector<SongBest>& bests) const;  // of one mode

    bool operator==(const RatingConfig&) const = default;
    void Fields(engine::FieldList& f) { f("fm", factorMap)("acts", accountableSongs)("mbi", musicBeatmapInfos); }
    void Loaded();  // puts the songs into the order that the searches need
};

struct SongRecord {
    struct ChangeRecord {  // what a play improved
        bool gradeUpdated = false, accuracyUpdated = false, maxComboUpdated = false;
        BitVector newBadges;
    };

    std::string musicInfoId;
    std::vector<AllTimeBestRecord> allTimeBestList;  // one for a mode and difficulty

    int AllPerfectCount() const;
    int FullComboCount() const;
    int ClearCount() const;
    const AllTimeBestRecord* TryGetAllTimeBestRecord(GameModeType mode, BeatmapDifficulty difficulty) const;
    void SetAllTimeBestRecord(const AllTimeBestRecord& record);
    ChangeRecord UpdateOrCreateAllTimeBestRecord(const PlayRecord& playRecord);
    ChangeRecord Merge(const AllTimeBestRecord& result);  // keeps what is better in either

    static AllTimeBestRecord CreateAllTimeBestRecord(const PlayRecord& playRecord);
    static ChangeRecord UpdateAllTimeBestRecord(const PlayRecord& playRecord, AllTimeBestRecord& currentBest);
    // 0 for a song that the configuration does not list.
    static int CalculateRating(const PlayRecord& playRecord, const RatingConfig& ratingConfig);
    static int CalculateRating(std::string_view musicInfoId, const AllTimeBestRecord& best,
                               const RatingConfig& ratingConfig);

    bool operator==(const SongRecord&) const = default;
    void Fields(engine::FieldList& f) { f("mi", musicInfoId)("atbl", allTimeBestList); }
};

// The best ratings of one mode, ascending. Their sum is the player's skill rating there.
struct BestRatingRecords {
    static constexpr const char* titleKey = "BestRatingRecord";
    struct RatingRecord {
        std::string beatmapInfoId;
        int rating = 0;
        int CompareTo(const RatingRecord& other) const;
        bool operator==(const RatingRecord&) const = default;
        void Fields(engine::FieldList& f) { f("bii", beatmapInfoId)("r", rating); }
    };
    std::vector<RatingRecord> bestRatingRecordsList;

    static std::string GetGameModeTitleKey(GameModeType mode);
    static std::string GetBeatmapInfoId(GameModeType mode, BeatmapDifficulty difficulty, std::string_view musicInfoId);
    static BestRatingRecords CreateEmptyInstance() { return {}; }
    int Total() const;
    // The change of the total. An equal rating enters below the old ones, and a full list does not take it.
    int InsertRatingRecord(GameModeType mode, BeatmapDifficulty difficulty, std::string_view musicInfoId, int rating,
                           int maxListLength);
    struct BothModes;
    static BothModes CreateFromSongRecordBuckets(const std::vector<std::optional<SongRecordBucket>>& buckets,
                                                 const RatingConfig& ratingConfig);

    bool operator==(const BestRatingRecords&) const = default;
    void Fields(engine::FieldList& f) { f("brrl", bestRatingRecordsList); }
};
struct BestRatingRecords::BothModes {
    BestRatingRecords catchRecords, slashRecords;
};

// The order of ids everywhere in these records: by UTF-16 code units.
bool IsBefore(std::string_view a, std::string_view b);

}  // namespace Durazi
