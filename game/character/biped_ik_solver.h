// Brings a person's hands, shoulders and hips to where others want them. Feet stand until the body has moved on.
#pragma once
#include "game/character/key_poses.h"

namespace Durazi {

// On the node of a model, beside its AvatarAnimator, whose stance it changes.
class BipedIKSolver final : public engine::Component {
public:
    struct Effector {
        engine::Ref<engine::Node> target;
        float positionWeight = 0;  // 0: stays where the animation wants it
        engine::vec3 goal{0};      // glides after the target, in the space of the model's parent
    };
    Effector head, leftHand, rightHand, leftShoulder, rightShoulder, leftThigh, rightThigh, leftFoot, rightFoot;
    Effector leftElbow, rightElbow;  // bend goals: the arms' joints give way towards them
    float legMappingWeight = 1;      // 0: the animation says how the feet stand below the body

    void OnCreate() override;
    void OnEnable() override { isFollowing_ = false; }

private:
    // Where a foot is, sideways, in inches of the model's parent.
    struct Footstep {
        float from = 0, at = 0;
        float passed = 1;  // share of the step; 1: it stands
        void Follow(float home, bool mayStep);
    };
    void Change(Stance& stance);
    void FollowTargets();
    void PlaceModel(const BodyRig& rig);
    void PlaceFoot(Footstep& step, const Footstep& other, const Effector& target, engine::vec3 atRest,
                   engine::vec3& offset);
    void PlaceHips(Stance& stance, const BodyRig& rig) const;
    engine::vec3 InModel(const Effector& effector) const;

    bool isFollowing_ = false;
    float ground_ = 0;  // height of the feet in the space of the model's parent
    float sunk_ = 0;    // how much lower than standing the body is, in inches
    Footstep leftStep_, rightStep_;
};

}  // namespace Durazi
