#include "game/bodypose/pose_followers.h"

#include "engine/graphics/renderer.h"
#include "game/bodypose/pose_geometry.h"
#include "game/tracking/detector_world.h"

template struct engine::Registered<Lumora::MotionBodyNode>;
template struct engine::Registered<Lumora::BodyPoseFollower>;
template struct engine::Registered<Lumora::InGameBodyPoseLineFollower>;
template struct engine::Registered<Lumora::InGameBodyPoseNodeFollower>;

namespace Lumora {

using engine::Frames, engine::vec2, engine::vec3;

// ---- Motion nodes ----

void MotionBodyNode::Fields(engine::FieldList& f) {
    FIELDS(f, nodeIndex);
}

void BodyPoseFollower::Fields(engine::FieldList& f) {
    FIELDS(f, Optional(bodyPoseDetectionManager), poseIndex, sampleTimeout, poseNodes, derivedNodes,
           normalizedCoordinatesOrigin);
}

void BodyPoseFollower::OnStart() {
    for (auto& node : AllNodes()) node->GetNode().SetActive(false);
    if (bodyPoseDetectionManager)
        bodyPoseDetectionManager->captureBodyPoseDetection.Add(
            *this, [this](const BodyPoseDetectionPointer& detection) { HandleDetection(*detection); });
}

std::vector<engine::Ref<MotionNode>> BodyPoseFollower::AllNodes() const {
    std::vector<engine::Ref<MotionNode>> all(poseNodes.begin(), poseNodes.end());
    all.insert(all.end(), derivedNodes.begin(), derivedNodes.end());
    return all;
}

vec3 BodyPoseFollower::GetFramePositionForPoseNode(vec2 point, vec2 frameSize) {
    const float y = frameSize.y - point.y;
    return {y == 0 ? 0 : point.x - frameSize.x / 2, y, 0};
}

void BodyPoseFollower::HandleDetection(const BodyPoseDetection& detection) {
    const PlayerPose* player = detection.GetPlayerPose(poseIndex);
    GetNode().SetActive(player != nullptr);
    if (!player) return;

    constexpr float kRefInchesOfHalfPerson = 36;
    const vec2 frameSize = detection.frameSize;
    poseScale_ = player->bodyPose.PixelsPerInch() / (frameSize.y / kRefInchesOfHalfPerson);
    for (auto& node : poseNodes) {
        const PoseNode& seen = player->bodyPose.GetNode(node->nodeIndex);
        if (!seen.isDetected) continue;
        lastUpdateTimes_[node->nodeIndex] = Frames().UnscaledTime();
        const vec2 point = seen.ToVector2();
        auto remap = [&](NormalizedCoordinatesOrigin origin, bool aspectNormalized) {
            return vec3(NormalizedCoordinatesOriginMethods::Remap(origin, point, frameSize, aspectNormalized), 0);
        };
        node->framePosition = GetFramePositionForPoseNode(point, frameSize);
        node->normalizedPosition = remap(normalizedCoordinatesOrigin, false);
        node->centerMidNormalizedPosition = remap(NormalizedCoordinatesOrigin::CenterMid, false);
        node->aspectNormalizedPosition = remap(normalizedCoordinatesOrigin, true);
        node->poseScale = poseScale_;
        node->GetNode().SetActive(true);
    }
    for (auto& node : derivedNodes) node->TriggerUpdatePosition();
}

void BodyPoseFollower::OnUpdate() {
    const double now = Frames().UnscaledTime();
    for (auto& node : poseNodes) {
        auto last = lastUpdateTimes_.find(node->nodeIndex);
        if (last == lastUpdateTimes_.end() || now - last->second > sampleTimeout) node->GetNode().SetActive(false);
    }
}

// ---- Lines and objects ----

std::optional<vec2> InGameBodyPoseUtils::GetNodePt(const BodyPose& pose, const BodyPoseLineCheckPoint& point) {
    if (point.type == PoseNodeType::Hand) {
        const vec2 hand = BodyPoseExtensions::ComputeHandPoint(pose, point.handedness == Handedness::Left);
        return hand == vec2(0) ? std::nullopt : std::optional(hand);
    }
    const PoseNode& node = pose.GetNode(point.nodeIndex);
    return point.type == PoseNodeType::Body && node.isDetected ? std::optional(node.ToVector2()) : std::nullopt;
}

std::optional<vec3> InGameBodyPoseUtils::GetNodePt3d(const BodyPose& pose, const BodyPoseLineCheckPoint& point) {
    const std::optional<vec2> flat = GetNodePt(pose, point);
    return flat ? std::optional(vec3(*flat, 0)) : std::nullopt;
}

void InGameBodyPoseLineFollower::Fields(engine::FieldList& f) {
    FIELDS(f, frameRectTransform, zOffset, useZ, bodyPoseDetectionManager, lineRenderer, playerIndex, checkPoints);
}

void InGameBodyPoseLineFollower::OnCreate() {
    bodyPoseDetectionManager->captureBodyPoseDetection.Add(
        *this, [this](const BodyPoseDetectionPointer& detection) { HandleDetection(*detection); });
}

void InGameBodyPoseLineFollower::HandleDetection(const BodyPoseDetection& detection) {
    const PlayerPose* player = detection.GetPlayerPose(playerIndex);
    if (!player) return;
    lineRenderer->points.clear();
    for (auto& checkPoint : checkPoints) {
        const auto point = InGameBodyPoseUtils::GetNodePt3d(player->bodyPose, checkPoint);
        if (!point) return;
        vec3 place = DetectorGameWorldUtils::VideoFrameSpaceToWorldSpace3d(*frameRectTransform, *point,
                                                                           detection.frameSize, zOffset);
        if (!useZ) place.z = 0;
        lineRenderer->points.push_back(lineRenderer->GetNode().WorldToLocal(place));
    }
}

void InGameBodyPoseNodeFollower::Fields(engine::FieldList& f) {
    FIELDS(f, frameRectTransform, zOffset, useZ, Optional(bodyPoseDetector), playerIndex, hideOnStart);
    point.Fields(f);
}

void InGameBodyPoseNodeFollower::OnStart() {
    if (bodyPoseDetector)
        bodyPoseDetector->Processed().captureAspectNormalizedDetection.Add(
            *this, [this](const BodyPoseDetectionResult& result) { HandleDetection(*result.processed); });
    if (hideOnStart) GetNode().SetActive(false);
}

void InGameBodyPoseNodeFollower::HandleDetection(const BodyPoseDetection& detection) {
    const PlayerPose* player = detection.GetPlayerPose(playerIndex);
    if (!player) return;
    const auto seen = InGameBodyPoseUtils::GetNodePt(player->bodyPose, point);
    if (!seen) return;
    GetNode().SetActive(true);
    const vec2 share = vec2(seen->x / detection.FrameAspectRatio(), seen->y) - 0.5f;
    const vec2 place = share * frameRectTransform->Area().Size() + vec2(frameRectTransform->WorldPosition());
    GetNode().SetWorldPosition({place, useZ ? zOffset : 0});
    lastValidNodeTime_ = Frames().UnscaledTime();
}

void InGameBodyPoseNodeFollower::OnUpdate() {
    constexpr double nodeExpiryTime = 0.5;  // real seconds
    if (lastValidNodeTime_ && Frames().UnscaledTime() - *lastValidNodeTime_ > nodeExpiryTime)
        GetNode().SetActive(false);
}

}  // namespace Lumora
