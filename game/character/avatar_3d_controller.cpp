#include "game/character/avatar_3d_controller.h"

#include <glm/gtc/quaternion.hpp>

#include "game/bodypose/pose_post_processors.h"
#include "game/character/biped_ik_solver.h"
#include "game/tracking/detector_world.h"

template struct engine::Registered<Durazi::Avatar3dController>;

namespace Durazi {

using engine::vec2, engine::vec3;
using Lumora::BodyPose;

void Avatar3dController::Fields(engine::FieldList& f) {
    PlayerControlCore::Fields(f);
    FIELDS(f, characterRoot, Optional(avatarModel), Optional(presetBipedIKSolver), constantAvatarSizeBias,
           pixelPerInchTimeWindow, noseTarget, leftWristTarget, rightWristTarget, leftElbowTarget, rightElbowTarget,
           leftShoulderTarget, rightShoulderTarget, leftThighTarget, rightThighTarget, leftFootTarget, rightFootTarget);
    FIELDS(f, wristDepthInInches, elbowDepthInInches, shoulderDepthInInches);
}

void Avatar3dController::OnCreate() {
    PlayerControlCore::OnCreate();
    pixelPerInchHistory_ = Lumora::FloatHistory(pixelPerInchTimeWindow);
    if (presetBipedIKSolver) SetBipedIKSolver(presetBipedIKSolver);
}

// ---- the model

void Avatar3dController::SetBipedIKSolver(engine::Ref<BipedIKSolver> solver) {
    bipedIKSolver_ = solver;
    ReadModelConfig();
    InitializeSolvers();
}

static vec3 PlaceIn(const engine::Node& space, const BodyRig& rig, BodyRig::Bone bone) {
    return space.WorldToLocal(rig[bone].WorldPosition());
}

float Avatar3dController::ComputeWingspan(const BipedIKSolver& solver, const engine::Node& baseSpace) {
    using enum BodyRig::Bone;
    const BodyRig rig(solver.GetNode());
    const BodyRig::Bone arms[] = {LeftHand, LeftForearm, LeftUpperArm, RightUpperArm, RightForearm, RightHand};
    float wingspan = 0;
    for (size_t i = 1; i < std::size(arms); ++i)
        wingspan += glm::distance(PlaceIn(baseSpace, rig, arms[i - 1]), PlaceIn(baseSpace, rig, arms[i]));
    return wingspan;
}

// How a body faces whose left and right are there.
static Space3d BodySpace(vec3 left, vec3 right) {
    const vec3 x(left.x > right.x ? -1 : 1, 0, 0), y(0, 1, 0);
    return {x, y, glm::cross(x, y)};
}

void Avatar3dController::ReadModelConfig() {
    initWingspan_ = ComputeWingspan(*bipedIKSolver_, *avatarModel);
    const BodyRig rig(bipedIKSolver_->GetNode());
    const vec3 left = PlaceIn(*avatarModel, rig, BodyRig::LeftUpperArm),
               right = PlaceIn(*avatarModel, rig, BodyRig::RightUpperArm);
    const Space3d body = BodySpace(left, right);
    for (auto [bone, place] : {std::pair(BodyRig::LeftFoot, &leftFootRelPosToUpperArmCenterInBodySpace_),
                               {BodyRig::RightFoot, &rightFootRelPosToUpperArmCenterInBodySpace_},
                               {BodyRig::LeftThigh, &leftThighRelPosToUpperArmCenterInBodySpace_},
                               {BodyRig::RightThigh, &rightThighRelPosToUpperArmCenterInBodySpace_}})
        *place =
            GeometryUtils::TransformFromWorldToLocal(PlaceIn(*avatarModel, rig, bone) - (left + right) / 2.f, body);
}

void Avatar3dController::InitializeSolvers() {
    BipedIKSolver& solver = *bipedIKSolver_;
    for (auto [effector, target] : {std::pair(&solver.head, noseTarget),
                                    {&solver.leftHand, leftWristTarget},
                                    {&solver.rightHand, rightWristTarget},
                                    {&solver.leftShoulder, leftShoulderTarget},
                                    {&solver.rightShoulder, rightShoulderTarget},
                                    {&solver.leftFoot, leftFootTarget},
                                    {&solver.rightFoot, rightFootTarget},
                                    {&solver.leftThigh, leftThighTarget},
                                    {&solver.rightThigh, rightThighTarget},
                                    {&solver.leftElbow, leftElbowTarget},
                                    {&solver.rightElbow, rightElbowTarget}})
        *effector = {target, 1};
}

void Avatar3dController::SetConfig(const Config& config) {
    config_ = config;
    if (config.useFlyingPose) bipedIKSolver_->legMappingWeight = 0;
}

// ---- the player's pose

int Avatar3dController::GetMirroredNodeIndex(int nodeIndex) {
    static constexpr int mirrored[] = {0, 1, 5, 6, 7, 2, 3, 4, 11, 12, 13, 8, 9, 10, 15, 14, 17, 16};
    if (nodeIndex < 0 || nodeIndex >= BodyPose::nodeNumber) throw std::out_of_range("nodeIndex");
    return mirrored[nodeIndex];
}

bool Avatar3dController::UpdateOnPoseDetection(const Lumora::BodyPoseDetection& detection) {
    const double now = engine::Frames().FixedTime();
    pixelPerInchHistory_.UpdateCurrentFrameTime(now);
    characterRoot->position = videoFrameRect->position - vec3(0, config_.lowered, 0);

    const Lumora::PlayerPose* player = detection.GetPlayerPose(playerIndex);
    if (auto* smoothed = dynamic_cast<const SmoothedPoseDetection*>(&detection))
        player = smoothed->GetSmoothedPlayerPose(playerIndex);
    if (!player) return false;
    const float newest = player->bodyPose.PixelsPerInch();
    if (newest > 0) pixelPerInchHistory_.Add(newest, now);
    const float pixelsPerInch = pixelPerInchHistory_.Average();
    if (pixelsPerInch == 0) return false;

    const float poseWingspan =
        pixelsPerInch * refWingspanInInches * (videoFrameRect->Area().Size().y / detection.frameSize.y);
    const float wingspan = config_.useFixedWingspan ? config_.fixedWingspan : poseWingspan;
    const float scale = wingspan * constantAvatarSizeBias / initWingspan_;
    avatarModel->scale = vec3(scale);
    PlaceTargets(Transform(player->bodyPose, poseWingspan), detection.frameSize, scale);
    PlaceLegs(scale);
    return true;
}

// The same pose with the avatar's own arm span.
const BodyPose& Avatar3dController::Transform(const BodyPose& pose, float poseWingspan) {
    if (!config_.useFixedWingspan || poseWingspan <= 0) return pose;
    const float factor = config_.fixedWingspan / poseWingspan;
    const vec2 chest = pose.GetNode(BodyPose::Chest).ToVector2();
    for (size_t i = 0; i < pose.nodes.size(); ++i) {
        const vec2 place = glm::trunc((pose.nodes[i].ToVector2() - chest) * factor + chest);
        reusableTransformedPose_.nodes[i] = {place.x, place.y, pose.nodes[i].isDetected};
    }
    return reusableTransformedPose_;
}

void Avatar3dController::PlaceTargets(const BodyPose& pose, vec2 frameSize, float scale) {
    const bool isMirrored = config_.useMirroredDetection;
    const float inch = scale * initWingspan_ / refWingspanInInches * (isMirrored ? 1.f : -1.f);
    struct Target {
        engine::Ref<engine::Node>& target;
        int node;
        float depthInInches;
    };
    for (auto& [target, node, depth] : {Target{noseTarget, BodyPose::Nose, 0},
                                        {leftWristTarget, BodyPose::LeftWrist, wristDepthInInches},
                                        {rightWristTarget, BodyPose::RightWrist, wristDepthInInches},
                                        {leftElbowTarget, BodyPose::LeftElbow, elbowDepthInInches},
                                        {rightElbowTarget, BodyPose::RightElbow, elbowDepthInInches},
                                        {leftShoulderTarget, BodyPose::LeftShoulder, shoulderDepthInInches},
                                        {rightShoulderTarget, BodyPose::RightShoulder, shoulderDepthInInches}}) {
        const Lumora::PoseNode& seen = pose.GetNode(isMirrored ? GetMirroredNodeIndex(node) : node);
        if (!seen.isDetected) continue;
        target->position = Lumora::ReferenceFrameUtils::ReferenceFrameSpaceToRelative2DSpace(
                               *videoFrameRect, seen.ToVector2(), frameSize) +
                           vec3(0, 0, depth * inch);
    }
}

// Nobody sees the legs well enough: they are where the shoulders want them.
void Avatar3dController::PlaceLegs(float scale) {
    const vec3 left = leftShoulderTarget->position, right = rightShoulderTarget->position,
               middle = (left + right) / 2.f;
    const Space3d body = BodySpace(left, right);
    const engine::quat turn = glm::angleAxis(glm::radians(std::max(config_.thighRotationAngle, 0.f)), vec3(1, 0, 0));
    const auto way = [&](vec3 place) { return GeometryUtils::TransformFromLocalToWorld(place, body) * scale; };
    leftFootTarget->position = middle + way(leftFootRelPosToUpperArmCenterInBodySpace_);
    rightFootTarget->position = middle + way(rightFootRelPosToUpperArmCenterInBodySpace_);
    leftThighTarget->position = middle + turn * way(leftThighRelPosToUpperArmCenterInBodySpace_);
    rightThighTarget->position = middle + turn * way(rightThighRelPosToUpperArmCenterInBodySpace_);
}

}  // namespace Durazi
