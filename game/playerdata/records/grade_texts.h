// How menus write grades and badges.
#pragma once
#include "game/playerdata/records/play_record.h"

namespace Durazi {

namespace GameStatsExtensions {
std::string ToDisplayLetterOnlyString(GameStatsGrade grade);  // "A" for A+ too
std::string ToDisplayPlusSignString(GameStatsGrade grade);
bool IsPlusGrade(GameStatsGrade grade);

std::string ToDisplayString(SongAchievementRecords::Badge achievement, int combo);
std::string ToDisplayTopString(SongAchievementRecords::Badge achievement);
std::string ToDisplayBottomString(SongAchievementRecords::Badge achievement);
}  // namespace GameStatsExtensions

}  // namespace Durazi
