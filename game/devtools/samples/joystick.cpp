#include "game/devtools/samples/joystick.h"

#include "engine/base/format.h"
#include "engine/ui/text.h"
#include "game/tracking/numeric.h"

template struct engine::Registered<Lumora::DepthEstimationSceneManager>;

namespace Lumora {

using engine::vec2, engine::vec3;

void DepthEstimationSceneManager::Fields(engine::FieldList& f) {
    FIELDS(f, bodyPoseDetectionManager, depthPart, playerIndex, joystickMovementScalar, longSmoothing, shortSmoothing,
           backCircle, frontCircle, depthText);
}

void DepthEstimationSceneManager::OnStart() {
    joystickCenter_ = backCircle->WorldPosition();
    joystickSize_ = backCircle->scale;
    bodyPoseDetectionManager->captureBodyPoseDetection.Add(
        *this, [this](const BodyPoseDetectionPointer& detection) { HandleBodyPoseDetection(*detection); });
}

void DepthEstimationSceneManager::HandleBodyPoseDetection(const BodyPoseDetection& detection) {
    const PlayerPose* player = detection.GetPlayerPose(playerIndex);
    if (!player) return;
    const BodyPose& pose = player->bodyPose;
    for (int node :
         {BodyPose::LeftEye, BodyPose::RightEye, BodyPose::Nose, BodyPose::LeftShoulder, BodyPose::RightShoulder})
        if (!pose.GetNode(node).isDetected) return;

    const vec2 position = ComputePosition(pose);
    const vec2 quick = shortPosAvg_.Add(position, shortSmoothing), slow = longPosAvg_.Add(position, longSmoothing);
    SetJoystickPosition(quick.x, quick.y - slow.y);
}

// Divided by what the beginning at 0 has left out, the first averages are right too.
vec2 DepthEstimationSceneManager::Average::Add(vec2 position, float kept) {
    value += (position - value) * (1 - kept);
    extra *= kept;
    return value / (1 - extra);
}

vec2 DepthEstimationSceneManager::ComputePosition(const BodyPose& pose) const {
    constexpr double middle = 640;  // pixels
    auto length = [&](int from, int to) {
        return double(glm::length(pose.GetNode(from).ToVector2() - pose.GetNode(to).ToVector2()));
    };
    auto size = [&] {
        switch (depthPart) {
            case DepthPart::EyeToEye:
                return length(BodyPose::LeftEye, BodyPose::RightEye);
            case DepthPart::NoseToChest:
                return length(BodyPose::Nose, BodyPose::Chest);
            case DepthPart::EyesToNose:
                return (length(BodyPose::LeftEye, BodyPose::Nose) + length(BodyPose::RightEye, BodyPose::Nose)) / 2;
            case DepthPart::ShoulderToShoulder:
                return length(BodyPose::LeftShoulder, BodyPose::RightShoulder);
        }
        throw std::out_of_range("depthPart: there is no part " + std::to_string(int(depthPart)));
    };
    return {(double(pose.GetNode(BodyPose::Nose).x) - middle) * 0.2 / double(pose.PixelsPerInch()), 0.05 * size()};
}

void DepthEstimationSceneManager::SetJoystickPosition(float x, float y) {
    vec2 way = vec2(x, y) * float(joystickMovementScalar);
    if (glm::length(way) > 1) way = glm::normalize(way);
    frontCircle->SetWorldPosition({joystickCenter_ + way * joystickSize_ / 2.f, 0});
}

void DepthEstimationSceneManager::OnUpdate() {
    const vec2 quick = shortPosAvg_.value, slow = longPosAvg_.value;
    depthText->text = engine::Format("Position: {0}\nS_AVG: {1}\nL_AVG: {2}", BasicUtils::ToString(quick - slow, 1),
                                     BasicUtils::ToString(quick, 1), BasicUtils::ToString(slow, 1));
}

}  // namespace Lumora
