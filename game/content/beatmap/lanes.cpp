/*
 * Builds one table of lanes for the lane mode and one for the hand-target mode, and searches them
 * in both directions. LanesOf picks the table, LaneOf goes from a number to its lane, and LaneLike
 * goes from a lane back to a number. The tables are built together on the first call and don't
 * change afterwards, so references into them stay valid while the program runs.
 */
#include "game/content/beatmap/lanes.h"

#include <stdexcept>

#include "engine/base/format.h"

namespace Durazi {

using enum NoteItemType;
using enum LaneSide;
using enum LaneHeight;

static std::map<int, Lane> SlashLanes() {
    std::map<int, Lane> lanes = {
        {0, {Arrow, Left, Left}},
        {1, {Arrow, Right, Right}},
        {20, {Arrow, Left, Right}},
        {21, {Arrow, Right, Left}},
        {30, {Arrow, Left, Left, High}},
        {31, {Arrow, Right, Right, High}},
        {40, {Arrow, Left, Right, High}},
        {41, {Arrow, Right, Left, High}},

        {12, {Ring, Left, Left}},
        {13, {Ring, Right, Right}},
        {14, {Ring, Left, Left, High}},
        {15, {Ring, Right, Right, High}},
        {10, {Ring, Left}},
        {11, {Ring, Right}},  // they come where the hand's latest arrow came

        {16, {Bullet, Left, Left}},
        {18, {Bullet, Right, Right}},
        {17, {Bullet, Left, Left, Low}},
        {19, {Bullet, Right, Right, Low}},
        {117, {Bullet, Left, Right, Low}},
        {119, {Bullet, Right, Left, Low}},

        {3, {Door, Middle, Left}},
        {4, {Door, Middle, Right}},
        {7, {Hold, Middle, Left}},
        {8, {Hold, Middle, Right}},
        {5, {Avoid, Middle, Left}},
        {6, {Avoid, Middle, Right}},
        {50, {Avoid, Middle, Middle, High}},

        {9, {Crazy}},
        {201, {Crazy, Middle, Left}},
        {202, {Crazy, Middle, Right}},
    };
    // Each arrow lane gets a twin for its ring that keeps hand, side and height: arrow 21 gives
    // ring 121, right hand on the left side. A new arrow lane has to be listed here too, and its
    // number plus 100 must be free.
    for (const int arrow : {0, 1, 20, 21, 30, 31, 40, 41}) {
        Lane& ring = lanes[arrow + ringAfterArrow] = lanes[arrow];
        ring.type = Ring;
    }
    return lanes;
}

static std::map<int, Lane> CatchLanes() {
    std::map<int, Lane> lanes = {
        {80, {Wheel, Left}}, {81, {Wheel, Right}},         {82, {Wheel, Right}},          {83, {Wheel, Left}},
        {11, {Crazy}},       {201, {Crazy, Middle, Left}}, {202, {Crazy, Middle, Right}},
    };
    const auto add = [&](NoteItemType type, int first, int places) {
        for (int place = 0; place < places; ++place) {
            // Places 0 to 4 are left, 5 to 9 right and 10 in the middle, which here also means no
            // particular hand.
            const LaneSide side = place < 5 ? Left : place < 10 ? Right : Middle;
            lanes[first + place] = {.type = type, .hand = side, .side = side, .place = place};
        }
    };
    // Eleven places fill lanes 0 to 10. One more would overwrite lane 11, which is Crazy.
    add(SingleCatch, 0, 11);
    add(DoubleCatch, 20, 11);
    // Slides outward, inward, clockwise, anticlockwise, from the middle and to it.
    for (const int first : {40, 60, 100, 120, 140, 160}) add(SlideCatch, first, 10);
    // Slides differ in direction by lane number only: lanes 47 and 67 hold equal Lane values, both
    // with place 7 on the right.
    return lanes;
}

const std::map<int, Lane>& LanesOf(GameModeType gameModeType) {
    static const std::map<int, Lane> slash = SlashLanes(), hands = CatchLanes();
    // Any mode other than Slash gets the hand-target table.
    return gameModeType == GameModeType::Slash ? slash : hands;
}

const Lane& LaneOf(GameModeType gameModeType, int index) {
    const auto& lanes = LanesOf(gameModeType);
    const auto found = lanes.find(index);
    if (found == lanes.end()) throw std::out_of_range(engine::Format("there is no lane {0}", index));
    return found->second;
}

int LaneLike(GameModeType gameModeType, const Lane& wanted) {
    // The map runs in ascending order, so the lowest of several equal lanes wins: a left ring at
    // chest height on the left matches 12 and 100, and 12 is returned.
    for (auto& [index, lane] : LanesOf(gameModeType))
        if (lane == wanted) return index;
    throw std::out_of_range("no lane is like that");
}

}  // namespace Durazi
