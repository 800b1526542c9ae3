// What the numbers of lanes mean: what comes there, for which hand, and where.
#pragma once
#include <map>

#include "game/content/beatmap/note_item.h"

namespace Durazi {

enum class LaneSide { Left, Middle, Right };
enum class LaneHeight { Low, Chest, High };

struct Lane {
    NoteItemType type = NoteItemType::Undefined;
    LaneSide hand = LaneSide::Middle;  // Middle: both, either, or the whole body. Of a wheel: the hand that is above
    LaneSide side = LaneSide::Middle;
    LaneHeight height = LaneHeight::Chest;  // in the lane mode
    int place = 0;                          // in the hand-target mode: as `CatchGameConfig` counts; 10 in the middle
    bool operator==(const Lane&) const = default;
};

// A ring that follows an arrow comes on a lane of its own, whose number is so much higher than the arrow's.
constexpr int ringAfterArrow = 100;

const std::map<int, Lane>& LanesOf(GameModeType gameModeType);
const Lane& LaneOf(GameModeType gameModeType, int index);     // throws if there is none, as does the next one
int LaneLike(GameModeType gameModeType, const Lane& wanted);  // the first one

}  // namespace Durazi
