#include "game/tracking/detector_world.h"

#include "engine/objects/scene.h"
#include "game/tracking/numeric.h"

namespace Lumora {

engine::vec3 ReferenceFrameUtils::ReferenceFrameSpaceToRelative2DSpace(const engine::Node& frame, engine::vec2 point,
                                                                       engine::vec2 frameSize) {
    const engine::vec2 share = point / frameSize - 0.5f, size = frame.Area().Size();
    return {share.x * size.x, -share.y * size.y, 0};
}

engine::vec3 DetectorGameWorldUtils::VideoFrameSpaceToWorldSpace(const engine::Node& picture, engine::vec2 point,
                                                                 engine::vec2 frameSize) {
    return picture.WorldPosition() +
           ReferenceFrameUtils::ReferenceFrameSpaceToRelative2DSpace(picture, point, frameSize);
}

engine::vec3 DetectorGameWorldUtils::VideoFrameSpaceToWorldSpace3d(const engine::Node& picture, engine::vec3 point,
                                                                   engine::vec2 frameSize, float zOffset) {
    const float depth = point.z / frameSize.y * picture.Area().Size().y;
    return VideoFrameSpaceToWorldSpace(picture, point, frameSize) + engine::vec3(0, 0, depth + zOffset);
}

engine::vec2 PoseScaleHandlingMethods::Apply(PoseScaleHandling handling, float poseScale, engine::vec2 position) {
    switch (handling) {
        case PoseScaleHandling::None:
            return position;
        case PoseScaleHandling::ScalePositionDirectly:
            return position * poseScale;
        case PoseScaleHandling::ScalePositionInversely:
            return position / (poseScale == 0 ? 1 : poseScale);
    }
    throw std::out_of_range("handling: " + std::to_string(int(handling)));
}

StableRectDetector::StableRectDetector(float smoothValueTime1, float smoothValueTime2, float positiveSmoothBoolTime,
                                       float negativeSmoothBoolTime, float positiveThreshold, float negativeThreshold)
    : follower1_(smoothValueTime1),
      follower2_(smoothValueTime2),
      isStable_(positiveSmoothBoolTime, negativeSmoothBoolTime, 0.5f),
      settleTime_(smoothValueTime1 + smoothValueTime2),
      positiveThreshold_(positiveThreshold),
      negativeThreshold_(negativeThreshold) {}

bool StableRectDetector::Update(const engine::Rect& value, float deltaTime) {
    const engine::Rect first = follower1_.Update(value, {}, deltaTime),
                       second = follower2_.Update(value, {}, deltaTime);
    totalTime_ = totalTime_ ? *totalTime_ + deltaTime : 0;
    overlap_ = 0;
    if (*totalTime_ < settleTime_) return false;
    overlap_ = RectExtension::IntersectionOverUnion(first, second);
    return isStable_.Update(overlap_ > (Value() ? positiveThreshold_ : negativeThreshold_), deltaTime);
}

void StableRectDetector::Reset() {
    follower1_.Set({});
    follower2_.Set({});
    totalTime_.reset();
    isStable_.Set(false);
}

}  // namespace Lumora
