// What can be worked out from a pose: its place in another frame space, boxes, hands, colours.
#pragma once
#include <opencv2/core/types.hpp>

#include "game/bodypose/pose_result.h"
#include "game/tracking/numeric.h"

namespace Lumora {

namespace BodyPoseUtils {

// Poses in process-frame space are whole pixels, like those the network gives. Points are not rounded.
void TransformFrameSpace(BodyPose& pose, FrameSpace to, const ProcessFrame::TransformInfo& info);
cv::Point2d TransformFrameSpace(cv::Point2d point, FrameSpace from, FrameSpace to,
                                const ProcessFrame::TransformInfo& info);

double NodeDistance(const PoseNode& a, const PoseNode& b);  // whether detected or not
cv::Point2d Node2PosPoint(const PoseNode& node);            // (-1, -1) when not detected
void ScaleRawNodes(std::vector<RawPoseNode>& nodes, double xScale, double yScale);
// The weighted sum of some nodes; (0, 0) as soon as one of them is not detected.
engine::vec2 ComputeKnobPoint(const BodyPose& pose, std::span<const NodeIndexWithRatio> nodes);

// The frame is the RGBA picture in which the pose was found.
BodyPoseVisualFeature ComputeVisualFeature(const BodyPose& pose, const cv::Mat& frame);

// A player faces the camera, so a mirrored picture has the left side of the body at the larger x. Nodes that
// contradict it are swapped: arms and legs each by themselves.
void PerformAutoFlipAsFrontFacingBodyPose(BodyPose& pose);

}  // namespace BodyPoseUtils

namespace BodyPoseExtensions {

cv::Rect2d RawBox(const BodyPose& pose);  // around the detected nodes; of negative size when there are none
std::optional<cv::Rect2d> HeadBox(const BodyPose& pose);
// Right shoulder, chest, left shoulder, left hip, right hip; one of them may be missing.
std::optional<std::vector<engine::vec2>> BodyBox(const BodyPose& pose);
// A third of the forearm beyond the wrist; (0, 0) when wrist or elbow are not detected.
engine::vec2 ComputeHandPoint(const BodyPose& pose, bool isLeft);

}  // namespace BodyPoseExtensions
}  // namespace Lumora
