// The grades of a play, from worst to best.
#pragma once

namespace Durazi {

enum class GameStatsGrade { None, F, D, C, CPlus, B, BPlus, A, APlus, S, SPlus };  // None: nothing was played

namespace GameStatsGradeExtension {
constexpr bool IsClear(GameStatsGrade grade) {
    return grade >= GameStatsGrade::C;
}
}  // namespace GameStatsGradeExtension

}  // namespace Durazi
