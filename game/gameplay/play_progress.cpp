#include "game/gameplay/play_progress.h"

#include <stdexcept>

namespace Durazi {

GameExpChangeInfo GameExpChangeInfo::Create(const GameStats& stats, int expMultiplier, int difficultyLevel,
                                            int currentExp, const ExpPathConfig* expPath) {
    GameExpChangeInfo change;
    change.addedExerciseExp = stats.ExerciseExp();
    change.addedSkillExp = stats.SkillExp(difficultyLevel);
    change.expMultiplier = expMultiplier;
    change.currentExp = currentExp;
    if (!expPath) {
        change.shouldIgnore = true;
        change.currentLevel = 1;
        change.currentLevelExp = change.nextLevelExp = change.nextNextLevelExp = currentExp;
        return change;
    }
    const int level = expPath->CountEligibleBlocks(currentExp);
    auto threshold = [&](int block, int otherwise) {
        return block >= 0 && block < int(expPath->blocks.size()) ? expPath->blocks[size_t(block)].expCount : otherwise;
    };
    change.currentLevel = level;
    change.currentLevelExp = threshold(level - 1, 0);
    change.nextLevelExp = threshold(level, change.currentLevelExp);
    change.nextNextLevelExp = threshold(level + 1, change.nextLevelExp);
    return change;
}

float SkillRatingFactors::GetFactor(GameStatsGrade grade, float accuracy) const {
    if (int(accuracy) == 100) return gradeAPFactor;
    switch (grade) {
        case GameStatsGrade::F:
            return gradeFFactor;
        case GameStatsGrade::D:
            return gradeDFactor;
        case GameStatsGrade::C:
            return gradeCFactor;
        case GameStatsGrade::CPlus:
            return gradeCPlusFactor;
        case GameStatsGrade::B:
            return gradeBFactor;
        case GameStatsGrade::BPlus:
            return gradeBPlusFactor;
        case GameStatsGrade::A:
            return gradeAFactor;
        case GameStatsGrade::APlus:
            return gradeAPlusFactor;
        case GameStatsGrade::S:
            return gradeSFactor;
        case GameStatsGrade::SPlus:
            return gradeSPlusFactor;
        default:
            throw std::out_of_range("grade: Missing Rating Factor in struct");
    }
}

}  // namespace Durazi
