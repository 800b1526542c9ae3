// What a play adds to the player's experience and skill rating, worked out before anything is uploaded.
#pragma once
#include "game/playerdata/records/best_records.h"

namespace Durazi {

struct ExpPathConfig;

struct GameExpChangeInfo {
    bool shouldIgnore = false;  // the levels aren't known
    int addedExerciseExp = 0, addedSkillExp = 0;
    int expMultiplier = 1;
    int currentExp = 0;                                               // before the play, as is the level
    int currentLevel = 0;                                             // 0 below the first one
    int currentLevelExp = 0, nextLevelExp = 0, nextNextLevelExp = 0;  // the same as the one before: there is none

    static GameExpChangeInfo Create(const GameStats& stats, int expMultiplier, int difficultyLevel, int currentExp,
                                    const ExpPathConfig* expPath);

    int AddedTotalExp() const { return expMultiplier * (addedExerciseExp + addedSkillExp); }
    int CurrentLevelAndNextLevelExpGap() const { return nextLevelExp - currentLevelExp; }
    int NextLevelAndNextNextLevelExpGap() const { return nextNextLevelExp - nextLevelExp; }
    int CurrentExpFromCurrentLevel() const { return currentExp - currentLevelExp; }
    int FinalExp() const { return IsGoingToLastLevel() ? nextLevelExp : currentExp + AddedTotalExp(); }
    int FinalExpFromCurrentLevel() const { return FinalExp() - currentLevelExp; }
    int FinalExpFromNextLevel() const { return FinalExp() - nextLevelExp; }
    bool IsLastLevelAlready() const { return currentLevelExp == nextLevelExp; }
    bool IsLevelingUp() const { return !IsLastLevelAlready() && currentExp + AddedTotalExp() >= nextLevelExp; }
    bool IsGoingToLastLevel() const { return IsLevelingUp() && nextLevelExp == nextNextLevelExp; }
};

struct GameRatingChangeInfo {
    int finalRating = 0, ratingDelta = 0;
    BestRatingRecords pendingBestRatingRecord;  // of the play's mode; stored once the play has been saved
};

// How much each grade counts.
struct SkillRatingFactors {
    std::vector<RatingFactor> factorMap;
    float gradeAPFactor = 0;  // everything perfect
    float gradeSPlusFactor = 0, gradeSFactor = 0, gradeAPlusFactor = 0, gradeAFactor = 0, gradeBPlusFactor = 0,
          gradeBFactor = 0, gradeCPlusFactor = 0, gradeCFactor = 0, gradeDFactor = 0, gradeFFactor = 0;

    float GetFactor(GameStatsGrade grade, float accuracy) const;
    void Fields(engine::FieldList& f) {
        FIELDS(f, factorMap, gradeAPFactor, gradeSPlusFactor, gradeSFactor, gradeAPlusFactor, gradeAFactor,
               gradeBPlusFactor, gradeBFactor, gradeCPlusFactor, gradeCFactor, gradeDFactor, gradeFFactor);
    }
};

}  // namespace Durazi
