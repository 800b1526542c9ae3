// Between what detectors see and where it is in the world.
#pragma once
#include "game/tracking/motion/smoothed_values.h"

namespace engine {
class Node;
}

namespace Lumora {

namespace DetectorGameWorldUtils {

// Where in the world a point of the detector's frame (in pixels, y down) lies on the rectangle that shows the picture.
engine::vec3 VideoFrameSpaceToWorldSpace(const engine::Node& picture, engine::vec2 point, engine::vec2 frameSize);
// Depth is told like height.
engine::vec3 VideoFrameSpaceToWorldSpace3d(const engine::Node& picture, engine::vec3 point, engine::vec2 frameSize,
                                           float zOffset);

}  // namespace DetectorGameWorldUtils

namespace ReferenceFrameUtils {
// The same, seen from the middle of the rectangle.
engine::vec3 ReferenceFrameSpaceToRelative2DSpace(const engine::Node& frame, engine::vec2 point,
                                                  engine::vec2 frameSize);
}  // namespace ReferenceFrameUtils

enum class PoseScaleHandling { None, ScalePositionDirectly, ScalePositionInversely };
namespace PoseScaleHandlingMethods {
engine::vec2 Apply(PoseScaleHandling handling, float poseScale, engine::vec2 position);
}

// Tells whether a rectangle has come to rest: then a quick and a slow follower of it lie on each other.
class StableRectDetector {
public:
    // Seconds, and by how much of their area the followers must overlap to stay stable and to become so.
    StableRectDetector(float smoothValueTime1, float smoothValueTime2, float positiveSmoothBoolTime,
                       float negativeSmoothBoolTime, float positiveThreshold, float negativeThreshold);
    bool Update(const engine::Rect& value, float deltaTime);
    bool Value() const { return isStable_.State().Get().current; }
    void Reset();
    float IntersectionOverUnion() const { return overlap_; }  // at the last update

private:
    SmoothDampRect follower1_, follower2_;
    SmoothBool isStable_;
    float settleTime_, positiveThreshold_, negativeThreshold_;
    std::optional<float> totalTime_;  // since the first update
    float overlap_ = 0;
};

}  // namespace Lumora
