#include "game/playerdata/records/grade_texts.h"

#include <stdexcept>

#include "engine/base/format.h"

namespace Durazi {

using enum GameStatsGrade;

bool GameStatsExtensions::IsPlusGrade(GameStatsGrade grade) {
    return grade == CPlus || grade == BPlus || grade == APlus || grade == SPlus;
}
std::string GameStatsExtensions::ToDisplayLetterOnlyString(GameStatsGrade grade) {
    if (grade < F || grade > SPlus) throw std::out_of_range("grade");
    return std::string(1, " FDCCBBAASS"[int(grade)]);
}
std::string GameStatsExtensions::ToDisplayPlusSignString(GameStatsGrade grade) {
    return ToDisplayLetterOnlyString(grade) + (IsPlusGrade(grade) ? "+" : "");
}

std::string GameStatsExtensions::ToDisplayTopString(SongBadge achievement) {
    switch (achievement) {
        case SongBadge::Tier1:
        case SongBadge::Tier2:
        case SongBadge::Clear:
            return "";
        case SongBadge::FullCombo:
            return "Full";
        case SongBadge::AllPerfect:
            return "All";
        default:
            throw std::out_of_range("achievement");
    }
}
std::string GameStatsExtensions::ToDisplayBottomString(SongBadge achievement) {
    if (achievement == SongBadge::Clear) return "Clear";
    if (achievement == SongBadge::AllPerfect) return "Perfect";
    ToDisplayTopString(achievement);  // refuses what has no text
    return "Combo";
}
std::string GameStatsExtensions::ToDisplayString(SongBadge achievement, int combo) {
    if (achievement == SongBadge::Tier1 || achievement == SongBadge::Tier2)
        return combo < 1 ? "" : engine::Format("{0} Combo", combo);
    const std::string top = ToDisplayTopString(achievement);
    return (top.empty() ? "" : top + " ") + ToDisplayBottomString(achievement);
}

}  // namespace Durazi
