// The result of one finished play, as it is saved and uploaded, and the statistics of a lifetime made from them.
#pragma once
#include <string>
#include <vector>

#include "game/content/game_mode.h"
#include "game/content/game_stats_grade.h"
#include "game/playerdata/records/bit_vector.h"

namespace Durazi {

enum class NoteItemType;

// What a play can earn on a chart. One that was never earned there before is worth a star.
enum class SongBadge { GradeC, GradeB, GradeA, GradeS, GradeSPlus, Tier1, Tier2, FullCombo, AllPerfect, Clear };

struct NoteCount {
    NoteItemType type{};
    int count = 0;
    bool operator==(const NoteCount&) const = default;
    void Fields(engine::FieldList& f);
};

// One player's numbers. Weights count a note as much as it matters for the accuracy.
struct GameStats {
    int maxCombo = 0;
    float accuracy = 0;  // percent
    GameStatsGrade grade = GameStatsGrade::None;
    BitVector badges;
    int hit = 0;
    int miss = 0;
    float missWeight = 0;
    int totalNotes = 0;
    float totalWeight = 0;
    int perfect = 0;
    float perfectWeight = 0;
    int good = 0;
    float goodWeight = 0;
    float perfectPercent = 0, goodPercent = 0;  // of the total weight, 0 to 1
    float calories = 0;                         // kilocalories
    float life = 0;
    std::vector<NoteCount> perfectCount, goodCount, missCount;  // by type of note

    // The experience of a play: for moving, and for skill. Nothing below a clear grade, at most 15 each.
    int ExerciseExp() const;
    int SkillExp(int difficultyLevel) const;
    int TotalExp(int difficultyLevel) const { return ExerciseExp() + SkillExp(difficultyLevel); }

    bool operator==(const GameStats&) const = default;
    void Fields(engine::FieldList& f);
};

struct PlayRecord {
    GameModeType gameModeType = GameModeType::Slash;
    BeatmapDifficulty difficulty = BeatmapDifficulty::Easy;  // of player 1's chart, as are level and chart id
    int difficultyLevel = 0;
    std::string musicInfoId, beatmapInfoId;
    float noteSpeed = 0;
    GameStats gameStats;  // player 1's
    bool hasPlayer2 = false;
    std::optional<GameStats> player2GameStats;
    bool dontCountStar = false;
    int expMultiplier = 1;
    float durationSinceMusicStart = 0;                               // seconds
    int playRecordYear = 0, playRecordMonth = 0, playRecordDay = 0;  // local date of the play's end

    int BoundedExpMultiplier() const { return expMultiplier >= 2 ? 2 : 1; }
    float TotalCalories() const { return gameStats.calories; }
    float TotalPlayedTime() const { return durationSinceMusicStart; }
    int TotalExp() const { return gameStats.TotalExp(difficultyLevel) * BoundedExpMultiplier(); }

    bool operator==(const PlayRecord&) const = default;
    void Fields(engine::FieldList& f);
};

// A lifetime of plays. The flags are only ever set.
struct GameStatsRecords {
    static constexpr const char* titleKey = "GameStatsRecord";
    struct AllTimeGameStats {  // plays that earned the badge
        int clear = 0, sPlus = 0, fullCombo = 0, allPerfect = 0;
        bool operator==(const AllTimeGameStats&) const = default;
        void Fields(engine::FieldList& f) { f("c", clear)("s", sPlus)("f", fullCombo)("a", allPerfect); }
    };

    std::vector<NoteCount> noteCounts;  // perfect hits, in the order in which the types first appeared
    AllTimeGameStats catchStats, slashStats, twoPlayerStats;
    int lifeTimeMaxCombo = 0;
    bool percent0 = false, good0Miss1 = false, good1Miss0 = false, speed3 = false;

    void InsertPlayRecord(const PlayRecord& playRecord);
    void InsertGameStats(const GameStats& gameStats, AllTimeGameStats& allTimeGameStats);
    void InsertGameStatsP2(const GameStats& gameStats, const GameStats& gameStatsP2,
                           AllTimeGameStats& allTimeGameStats);
    static GameStatsRecords CreateEmptyInstance() { return {}; }

    bool operator==(const GameStatsRecords&) const = default;
    void Fields(engine::FieldList& f);

private:
    void InsertPlayer(const GameStats& gameStats);
};

}  // namespace Durazi
