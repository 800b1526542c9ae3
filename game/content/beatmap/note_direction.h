// Where a note wants the hand to go: the direction of a lane-mode stroke, the path of a hand-target slide.
#pragma once
#include <array>
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/geometry.h"

namespace Durazi {

enum class NoteHitDirection { Undefined, Customized, Up, Down, Left, Right, UpLeft, UpRight, DownLeft, DownRight };

// What a wrist must do for a slide.
enum class SlashConditionType {
    NoDetection,
    DetectBothMotionAndStartPosition,
    DetectBothMotionAndEndPosition,
    DetectMotionOnly
};

struct NoteDirectionConfig {
    NoteHitDirection type = NoteHitDirection::Undefined;
    engine::vec2 start2D{0}, end2D{0};  // in the play area's plane: x to the right, y up

    float Angle2D() const;  // degrees, of the way from start to end
    void Fields(engine::FieldList& f) { FIELDS(f, type, start2D, end2D); }
};

struct NoteSlashConfig : NoteDirectionConfig {
    std::string name;
    SlashConditionType leftWristConditionType = SlashConditionType::DetectMotionOnly;
    SlashConditionType rightWristConditionType = SlashConditionType::DetectMotionOnly;

    void Fields(engine::FieldList& f) {
        NoteDirectionConfig::Fields(f);
        FIELDS(f, name, leftWristConditionType, rightWristConditionType);
    }
};
// Slides are told apart by the identity of their configuration, so it is shared and never changed once in use.
using SlashConfigPtr = std::shared_ptr<const NoteSlashConfig>;

namespace NoteHitDirectionUtils {
NoteHitDirection OppositeDirection(NoteHitDirection hitDirection);
}
namespace NoteDirectionConfigUtils {
void Reverse(NoteDirectionConfig& directionConfig);  // the same path, walked backwards
}

// The play area of the hand-target mode: ten places on a ring (0 to 4 left of the centre from top to bottom,
// 5 to 9 right of it from bottom to top), and the 60 slides between them.
class CatchGameConfig {
public:
    static const CatchGameConfig& Instance();

    using Points = std::array<engine::vec2, 10>;
    struct Path {
        engine::vec2 start, end;
    };
    using Paths = std::array<Path, 10>;
    using Slides = std::array<SlashConfigPtr, 10>;

    const Points singleTargetLocations, doubleTargetLocations, clockLocations;
    const engine::vec2 centerLocation{0};
    const Paths inwardSlashLocations, outwardSlashLocations, inwardCSlashLocations, outwardCSlashLocations;
    const Slides inwardSlashConfigs, inwardCSlashConfigs, outwardSlashConfigs, outwardCSlashConfigs;
    const Slides clockwiseSlashConfigs, antiClockwiseSlashConfigs;

private:
    CatchGameConfig();
};

}  // namespace Durazi
