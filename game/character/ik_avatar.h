// A character whose arms copy the player's: each tracked point of an arm moves a target, and the targets lead hands,
// elbows and feet.
#pragma once
#include "game/bodypose/pose_followers.h"
#include "game/character/key_poses.h"
#include "game/tracking/motion/motion_node_controller.h"

namespace engine {
class Renderer;
}

namespace Lumora {

// Its controller, on the same node, tells where the point is. What shows it there is seen only while the point is.
class PoseNodeIKTarget final : public engine::Component {
public:
    BodyPose::NodeIndex nodeIndex = BodyPose::Nose;
    float wristPosZ = 0.3f;  // how far wrists are in front of the other points

    MotionNodeController* Controller() const { return motionNodeController_.Get(); }  // null without one
    bool IsDetected() const { return motionNodeController_ && motionNodeController_->NodeDetected(); }

    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;

private:
    engine::Ref<MotionNodeController> motionNodeController_;
    engine::Ref<engine::Renderer> meshRenderer_;
};

// Beside the animator of the character.
class IKAvatarController final : public engine::Component {
public:
    engine::Asset<PoseNodeIKTarget> targetTemplate;
    engine::Ref<BodyPoseFollower> poseFollower;
    engine::Ref<engine::Node> targetsParent;

    const std::map<BodyPose::NodeIndex, engine::Ref<PoseNodeIKTarget>>& Targets() const { return targets_; }
    static float ComputeWingspan(const Durazi::AvatarAnimator& animator);  // from the head over the chest to the hips

    void Fields(engine::FieldList&) override;
    void OnStart() override;

private:
    void Lead(Durazi::Stance& stance) const;
    // Where a target that counts is in the space of the character.
    std::optional<engine::vec3> PlaceOf(BodyPose::NodeIndex index, engine::vec3 offset = engine::vec3(0)) const;

    std::map<BodyPose::NodeIndex, engine::Ref<PoseNodeIKTarget>> targets_;
};

}  // namespace Lumora
