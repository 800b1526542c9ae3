#include "game/bodypose/pose_drawing.h"

#include <opencv2/imgproc.hpp>

namespace Lumora {

const std::array<cv::Scalar, BodyPose::nodeNumber> PoseDrawingUtils::poseColors{{
    {0, 0, 255, 255},
    {0, 85, 255, 255},
    {0, 170, 255, 255},
    {0, 255, 255, 255},
    {0, 255, 170, 255},
    {0, 255, 85, 255},
    {0, 255, 0, 255},
    {85, 255, 0, 255},
    {170, 255, 0, 255},
    {255, 255, 0, 255},
    {255, 170, 0, 255},
    {255, 85, 0, 255},
    {255, 0, 0, 255},
    {255, 0, 85, 255},
    {255, 0, 170, 255},
    {255, 0, 255, 255},
    {170, 0, 255, 255},
    {85, 0, 255, 255},
}};

void PoseDrawingUtils::DrawPose(cv::Mat& image, const BodyPose& pose, int nodeSize,
                                std::optional<cv::Scalar> customColor, int thickness) {
    for (auto& limb : BodyPoseConfig::limbs) {
        const PoseNode &first = pose.GetNode(limb.first), &second = pose.GetNode(limb.second);
        if (!first.isDetected || !second.isDetected) continue;
        const cv::Scalar color = customColor.value_or(poseColors[size_t(limb.second)]);
        const cv::Point from(cvRound(first.x), cvRound(first.y)), to(cvRound(second.x), cvRound(second.y));
        cv::line(image, from, to, color, thickness);
        if (nodeSize <= 0) continue;
        cv::circle(image, from, nodeSize, color, cv::FILLED);
        cv::circle(image, to, nodeSize, color, cv::FILLED);
    }
}

void PoseDrawingUtils::DrawPoses(cv::Mat& image, std::span<const BodyPose> poses, int nodeSize,
                                 std::optional<cv::Scalar> customColor, int thickness) {
    for (const BodyPose& pose : poses) DrawPose(image, pose, nodeSize, customColor, thickness);
}

void PoseDrawingUtils::DrawPoseNodes(cv::Mat& image, std::span<const std::vector<RawPoseNode>> nodesByIndex,
                                     int nodeSize) {
    for (size_t i = 0; i < poseColors.size(); ++i)
        for (const RawPoseNode& node : nodesByIndex[i])
            cv::circle(image, {node.x, node.y}, nodeSize, poseColors[i], cv::FILLED);
}

}  // namespace Lumora
