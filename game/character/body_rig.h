// How a person stands at one moment, and the bones that take that stance.
#pragma once
#include "engine/objects/scene.h"

namespace Durazi {

// In inches, from between the feet: x to the person's right, y up, z forwards. Wrists are given by their places, feet
// by how far they are from where they stand at rest; arms and legs follow.
struct Stance {
    engine::vec3 hips{0};        // from where they are at rest
    engine::vec2 turn{0};        // of hips and chest, in degrees to the right
    engine::vec3 lean{0, 1, 0};  // where the back points
    float tilt = 0;              // of the shoulders, in degrees: the right one sinks
    engine::vec3 leftHand{-9, 46, 9}, rightHand{9, 46, 9};
    engine::vec3 leftFoot{0}, rightFoot{0};
    engine::vec2 look{0};                               // of the head, in degrees: to the right, up
    std::optional<engine::vec3> leftElbow, rightElbow;  // where they point to; none: outwards and down
    void Fields(engine::FieldList& f) {
        FIELDS(f, hips, turn, lean, tilt, leftHand, rightHand, leftFoot, rightFoot, look);
    }
};

// The bones of a model: nodes called `pelvis`, `leftUpperArm` and so on, which are not turned while it rests.
class BodyRig {
public:
    enum Bone {
        Pelvis,
        Spine,
        Chest,
        Neck,
        Head,
        LeftUpperArm,
        LeftForearm,
        LeftHand,
        LeftThigh,
        LeftShin,
        LeftFoot,
        RightUpperArm,
        RightForearm,
        RightHand,
        RightThigh,
        RightShin,
        RightFoot,
        boneCount
    };

    BodyRig() = default;
    explicit BodyRig(const engine::Node& model);  // throws when a bone is missing

    void Take(const Stance& stance);
    engine::Node& operator[](Bone bone) const { return *bones_[bone].node; }
    engine::vec3 AtRest(Bone bone) const { return bones_[bone].start; }  // seen from the model

private:
    struct Joint {
        engine::Ref<engine::Node> node;
        engine::vec3 start{0}, along{0};  // at rest: its place and the way to its end, seen from the model
        engine::quat turn{1, 0, 0, 0};    // now
        engine::vec3 place{0};
    };
    void Put(Bone bone, engine::quat turn, engine::vec3 place);
    void TakeArm(const Stance& stance, bool isLeft);
    void TakeLeg(const Stance& stance, bool isLeft);
    engine::vec3 PlaceOn(Bone parent, Bone bone) const;  // where the bone begins while the parent is as it is now

    std::array<Joint, boneCount> bones_;
};

}  // namespace Durazi
