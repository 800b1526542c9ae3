// Draws skeletons into pictures, for developers.
#pragma once
#include <opencv2/core/mat.hpp>

#include "game/bodypose/pose_result.h"

namespace Lumora::PoseDrawingUtils {

extern const std::array<cv::Scalar, BodyPose::nodeNumber> poseColors;  // red, green, blue, alpha

// Each limb has the colour of its second node, unless a colour is given. A node size of 0 draws lines only.
void DrawPose(cv::Mat& image, const BodyPose& pose, int nodeSize, std::optional<cv::Scalar> customColor = {},
              int thickness = 2);
void DrawPoses(cv::Mat& image, std::span<const BodyPose> poses, int nodeSize,
               std::optional<cv::Scalar> customColor = {}, int thickness = 2);
void DrawPoseNodes(cv::Mat& image, std::span<const std::vector<RawPoseNode>> nodesByIndex, int nodeSize);

}  // namespace Lumora::PoseDrawingUtils
