#include "game/character/ik_avatar.h"

#include "engine/graphics/renderer.h"

template struct engine::Registered<Lumora::PoseNodeIKTarget>;
template struct engine::Registered<Lumora::IKAvatarController>;

namespace Lumora {

using engine::vec3;

// ---- a target

void PoseNodeIKTarget::Fields(engine::FieldList& f) {
    FIELDS(f, nodeIndex, wristPosZ);
}
void PoseNodeIKTarget::OnCreate() {
    motionNodeController_ = GetNode().Get<MotionNodeController>();
    meshRenderer_ = GetNode().Get<engine::Renderer>();
    if (meshRenderer_) meshRenderer_->SetEnabled(false);
}
void PoseNodeIKTarget::OnUpdate() {
    if (!motionNodeController_) return;
    if (meshRenderer_) meshRenderer_->SetEnabled(IsDetected());
    const bool isWrist = nodeIndex == BodyPose::LeftWrist || nodeIndex == BodyPose::RightWrist;
    GetNode().position = {engine::vec2(motionNodeController_->Value()), isWrist ? wristPosZ : 0};
}

// ---- the character

void IKAvatarController::Fields(engine::FieldList& f) {
    FIELDS(f, targetTemplate, poseFollower, targetsParent);
}

void IKAvatarController::OnStart() {
    auto& nodes = poseFollower->poseNodes;
    const auto chest = std::ranges::find(nodes, BodyPose::Chest, [](auto& node) { return node->nodeIndex; });
    if (chest == nodes.end()) throw std::runtime_error("the pose follower of an avatar has no node for the chest");
    for (auto& node : nodes) {
        if (node->nodeIndex < BodyPose::RightShoulder || node->nodeIndex > BodyPose::LeftWrist) continue;  // no arm
        PoseNodeIKTarget& target = engine::Instantiate(*targetTemplate, *targetsParent);
        target.GetNode().name = engine::EnumName(node->nodeIndex);
        target.nodeIndex = node->nodeIndex;
        if (auto* controller = target.Controller()) {
            controller->relativeNode = *chest;
            controller->node = node;
        }
        targets_[node->nodeIndex] = target;
    }
    if (auto* animator = GetNode().Get<Durazi::AvatarAnimator>())
        animator->IKPass.Add(*this, [this](Durazi::Stance& stance) { Lead(stance); });
}

std::optional<vec3> IKAvatarController::PlaceOf(BodyPose::NodeIndex index, vec3 offset) const {
    const auto found = targets_.find(index);
    if (found == targets_.end() || !found->second->IsDetected()) return {};
    return GetNode().WorldToLocal(found->second->GetNode().WorldPosition() + offset);
}

void IKAvatarController::Lead(Durazi::Stance& stance) const {
    using enum BodyPose::NodeIndex;
    if (auto elbow = PlaceOf(LeftElbow)) stance.leftElbow = elbow;
    if (auto elbow = PlaceOf(RightElbow)) stance.rightElbow = elbow;
    if (auto hand = PlaceOf(LeftWrist)) stance.leftHand = *hand;
    if (auto hand = PlaceOf(RightWrist)) stance.rightHand = *hand;
    // Nobody sees the feet: they are where somebody with such shoulders stands.
    const vec3 belowShoulders(0, -2, 0);
    const auto& rig = GetNode().Get<Durazi::AvatarAnimator>()->Rig();
    if (auto foot = PlaceOf(LeftShoulder, belowShoulders))
        stance.leftFoot = *foot - rig.AtRest(Durazi::BodyRig::LeftFoot);
    if (auto foot = PlaceOf(RightShoulder, belowShoulders))
        stance.rightFoot = *foot - rig.AtRest(Durazi::BodyRig::RightFoot);
}

float IKAvatarController::ComputeWingspan(const Durazi::AvatarAnimator& animator) {
    const auto place = [&](Durazi::BodyRig::Bone bone) { return animator.Rig()[bone].WorldPosition(); };
    using enum Durazi::BodyRig::Bone;
    return glm::distance(place(Head), place(Chest)) + glm::distance(place(Chest), place(Pelvis));
}

}  // namespace Lumora
