/*
 * Supplies the geometry of strokes and slides: angles, opposite directions, and the fixed layout
 * of the hand-target play area. The constant tables hold points and paths by place number, and
 * MakeSlide wraps a path in a named configuration with a condition for each wrist. StraightSlides
 * and RoundSlides build sets of ten from these, and the CatchGameConfig constructor puts all sets
 * into the one shared instance. The order of places is the common rule: an index means the same
 * place in every table.
 */
#include "game/content/beatmap/note_direction.h"

#include <cmath>
#include <stdexcept>

#include "engine/base/format.h"

namespace Durazi {

using engine::vec2;

// With y up, a way straight up gives 90 and one to the left 180. The result lies between -180 and
// 180, and equal points give 0.
float NoteDirectionConfig::Angle2D() const {
    vec2 way = end2D - start2D;
    return std::atan2(way.y, way.x) * 180 / 3.1415927f;
}

NoteHitDirection NoteHitDirectionUtils::OppositeDirection(NoteHitDirection hitDirection) {
    using enum NoteHitDirection;
    // Indexed by the enum's value, so the entries must keep the order of NoteHitDirection: Up is
    // 2, and entry 2 is Down. Undefined and Customized have no opposite and map to themselves.
    static constexpr NoteHitDirection opposites[] = {Undefined, Customized, Down,     Up,      Right,
                                                     Left,      DownRight,  DownLeft, UpRight, UpLeft};
    // The table has no entry beyond DownRight, so a value cast from a bad number has to stop here.
    if (hitDirection < Undefined || hitDirection > DownRight) throw std::out_of_range("hitDirection");
    return opposites[int(hitDirection)];
}

void NoteDirectionConfigUtils::Reverse(NoteDirectionConfig& directionConfig) {
    // This comes first because it can throw, and then the points are still unswapped. A Customized
    // type stays as it is, so for slides only the swap turns the direction round.
    directionConfig.type = NoteHitDirectionUtils::OppositeDirection(directionConfig.type);
    std::swap(directionConfig.start2D, directionConfig.end2D);
}

namespace {

// The places run anticlockwise from the top left, and place i mirrors place 9 - i: 2 is (-6, 0)
// and 7 is (6, 0). RoundSlides relies on neighbours in the list being neighbours on the ring, with
// 9 next to 0.
constexpr CatchGameConfig::Points ring{{{-2.5f, 4.2f},
                                        {-5, 2.7f},
                                        {-6, 0},
                                        {-5, -2.7f},
                                        {-2.5f, -4.2f},
                                        {2.5f, -4.2f},
                                        {5, -2.7f},
                                        {6, 0},
                                        {5, 2.7f},
                                        {2.5f, 4.2f}}};

// The two places at shoulder height lie nearer, so that both hands reach them at once.
constexpr CatchGameConfig::Points pairs() {
    auto points = ring;
    // Places 2 and 7 move from 6 to 2.4 away from the middle line and up by 1.5. The change is
    // made in a copy, so single targets and round slides keep the plain ring.
    points[2] = {-2.4f, 1.5f};
    points[7] = {2.4f, 1.5f};
    return points;
}

constexpr CatchGameConfig::Paths inward{{{{-4.5f, 4.2f}, {-2, 0}},
                                         {{-7, 2.7f}, {-2, 0}},
                                         {{-8, 0}, {-2, 0}},
                                         {{-7, -2.7f}, {-2, 0}},
                                         {{-4.5f, -4.2f}, {-2, 0}},
                                         {{4.5f, -4.2f}, {2, 0}},
                                         {{7, -2.7f}, {2, 0}},
                                         {{8, 0}, {2, 0}},
                                         {{7, 2.7f}, {2, 0}},
                                         {{4.5f, 4.2f}, {2, 0}}}};
// Likewise outwardFromCenter moved 2 outward: place 2 runs from -1.2 - 2 = -3.2 to -7.2 - 2 =
// -9.2.
constexpr CatchGameConfig::Paths outward{{{{-2.5f, 0.84f}, {-5, 5.04f}},
                                          {{-3, 0.54f}, {-8, 3.24f}},
                                          {{-3.2f, 0}, {-9.2f, 0}},
                                          {{-3, -0.54f}, {-8, -3.24f}},
                                          {{-2.5f, -0.84f}, {-5, -5.04f}},
                                          {{2.5f, -0.84f}, {5, -5.04f}},
                                          {{3, -0.54f}, {8, -3.24f}},
                                          {{3.2f, 0}, {9.2f, 0}},
                                          {{3, 0.54f}, {8, 3.24f}},
                                          {{2.5f, 0.84f}, {5, 5.04f}}}};
constexpr CatchGameConfig::Paths inwardToCenter{{{{-2.5f, 4.2f}, {0, 0}},
                                                 {{-5, 2.7f}, {0, 0}},
                                                 {{-6, 0}, {0, 0}},
                                                 {{-5, -2.7f}, {0, 0}},
                                                 {{-2.5f, -4.2f}, {0, 0}},
                                                 {{2.5f, -4.2f}, {0, 0}},
                                                 {{5, -2.7f}, {0, 0}},
                                                 {{6, 0}, {0, 0}},
                                                 {{5, 2.7f}, {0, 0}},
                                                 {{2.5f, 4.2f}, {0, 0}}}};
// Each path runs from 0.2 to 1.2 times the ring point: place 2 at -6 gives -1.2 and -7.2. It is
// therefore as long as the way from the centre to the ring, but ends beyond it.
constexpr CatchGameConfig::Paths outwardFromCenter{{{{-0.5f, 0.84f}, {-3, 5.04f}},
                                                    {{-1, 0.54f}, {-6, 3.24f}},
                                                    {{-1.2f, 0}, {-7.2f, 0}},
                                                    {{-1, -0.54f}, {-6, -3.24f}},
                                                    {{-0.5f, -0.84f}, {-3, -5.04f}},
                                                    {{0.5f, -0.84f}, {3, -5.04f}},
                                                    {{1, -0.54f}, {6, -3.24f}},
                                                    {{1.2f, 0}, {7.2f, 0}},
                                                    {{1, 0.54f}, {6, 3.24f}},
                                                    {{0.5f, 0.84f}, {3, 5.04f}}}};

SlashConfigPtr MakeSlide(const char* name, int index, CatchGameConfig::Path path, SlashConditionType left,
                         SlashConditionType right) {
    auto slide = std::make_shared<NoteSlashConfig>();
    // The direction is in the two points, not in one of the named directions.
    slide->type = NoteHitDirection::Customized;
    slide->start2D = path.start;
    slide->end2D = path.end;
    slide->name = engine::Format(name, index);
    slide->leftWristConditionType = left;
    slide->rightWristConditionType = right;
    return slide;
}

// Straight slides: one wrist makes the move, the other one also has to be in place.
CatchGameConfig::Slides StraightSlides(const char* name, const CatchGameConfig::Paths& paths,
                                       SlashConditionType inPlace) {
    CatchGameConfig::Slides slides;
    for (int i = 0; i < 10; ++i) {
        // Places 0 to 4 are made by the left wrist and 5 to 9 by the right one. For place 7 the
        // right wrist gets DetectMotionOnly and the left one gets inPlace.
        bool isLeftSide = i < 5;
        slides[i] = MakeSlide(name, i, paths[i], isLeftSide ? SlashConditionType::DetectMotionOnly : inPlace,
                              isLeftSide ? inPlace : SlashConditionType::DetectMotionOnly);
    }
    return slides;
}

// Round slides: from one place of the ring to the next one, `step` further.
CatchGameConfig::Slides RoundSlides(const char* name, int step) {
    CatchGameConfig::Slides slides;
    // The remainder closes the ring: with step 1, place 9 leads to 0. A step back is written as 9,
    // since -1 would give the index -1 for place 0.
    for (int i = 0; i < 10; ++i)
        slides[i] =
            MakeSlide(name, i, {ring[i], ring[(i + step) % 10]}, SlashConditionType::DetectBothMotionAndStartPosition,
                      SlashConditionType::DetectBothMotionAndStartPosition);
    return slides;
}

}  // namespace

// Inward slides give the other wrist the condition with the start position, outward ones the
// condition with the end position. Clockwise is step 9, from the top left (0) to the top right
// (9). The slides are built from the constants above rather than from the members, so they don't
// depend on the order in which members are initialized.
CatchGameConfig::CatchGameConfig()
    : singleTargetLocations(ring),
      doubleTargetLocations(pairs()),
      clockLocations(ring),
      inwardSlashLocations(inward),
      outwardSlashLocations(outward),
      inwardCSlashLocations(inwardToCenter),
      outwardCSlashLocations(outwardFromCenter),
      inwardSlashConfigs(StraightSlides("inward{0}", inward, SlashConditionType::DetectBothMotionAndStartPosition)),
      inwardCSlashConfigs(
          StraightSlides("inwardC{0}", inwardToCenter, SlashConditionType::DetectBothMotionAndStartPosition)),
      outwardSlashConfigs(StraightSlides("outward{0}", outward, SlashConditionType::DetectBothMotionAndEndPosition)),
      outwardCSlashConfigs(
          StraightSlides("outwardC{0}", outwardFromCenter, SlashConditionType::DetectBothMotionAndEndPosition)),
      clockwiseSlashConfigs(RoundSlides("clockwise{0}", 9)),
      antiClockwiseSlashConfigs(RoundSlides("anti-clockwise{0}", 1)) {}

const CatchGameConfig& CatchGameConfig::Instance() {
    // Built on the first call and kept, so a slide has the same pointer for every caller. Telling
    // slides apart by identity depends on that.
    static const CatchGameConfig instance;
    return instance;
}

}  // namespace Durazi
