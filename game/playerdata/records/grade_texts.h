// How menus write grades and badges.
#pragma once
#include "game/playerdata/records/play_record.h"

namespace Durazi {

namespace GameStatsExtensions {
std::string ToDisplayLetterOnlyString(GameStatsGrade grade);  // "A" for A+ too
std::string ToDisplayPlusSignString(GameStatsGrade grade);
bool IsPlusGrade(GameStatsGrade grade);

std::string ToDisplayString(SongBadge achievement, int combo);
std::string ToDisplayTopString(SongBadge achievement);
std::string ToDisplayBottomString(SongBadge achievement);
}  // namespace GameStatsExtensions

}  // namespace Durazi
