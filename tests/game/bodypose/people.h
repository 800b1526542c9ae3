// People for tests: a standing figure of any size, and what the pose network would say of it.
#pragma once
#include <opencv2/imgproc.hpp>

#include "engine/graphics/picture.h"
#include "engine/program/content.h"
#include "game/bodypose/body_pose_detection_manager.h"

namespace people {

using Lumora::BodyPose;

// Arms hanging, seen in a mirror. All measured limbs have their reference length, so an inch is `scale` pixels.
inline BodyPose Standing(float chestX, float chestY, float scale,
                         Lumora::FrameSpace space = Lumora::FrameSpace::Display) {
    static constexpr float inches[BodyPose::nodeNumber][2]{
        {0, -8},       {0, 0},        {-6.5f, 0},     {-6.5f, 11},    {-6.5f, 21},    {6.5f, 0},
        {6.5f, 11},    {6.5f, 21},    {-5, 19.3649f}, {-5, 35.3649f}, {-5, 50.3649f}, {5, 19.3649f},
        {5, 35.3649f}, {5, 50.3649f}, {-1.5f, -9.6f}, {1.5f, -9.6f},  {-4, -8.5f},    {4, -8.5f}};
    BodyPose pose;
    for (size_t i = 0; i < pose.nodes.size(); ++i)
        pose.nodes[i] = {chestX + inches[i][0] * scale, chestY + inches[i][1] * scale, true};
    pose.frameSpace = space;
    pose.InvalidatePpi();
    return pose;
}

// The two outputs of the network for people in a picture of this size: a bell for each node, and each limb's
// direction along the limb.
struct Maps {
    cv::Mat nodes, pafs;
    Maps(cv::Size picture, std::span<const BodyPose> poses) {
        const cv::Size grid((picture.width + 7) / 8, (picture.height + 7) / 8);
        nodes = cv::Mat::zeros(grid, CV_32FC(BodyPose::nodeNumber));
        pafs = cv::Mat::zeros(grid, CV_32FC(2 * BodyPose::limbNumber));
        for (const BodyPose& pose : poses) Add(pose, picture);
    }

private:
    void Add(const BodyPose& pose, cv::Size picture) {
        auto cell = [&](int node) {
            return cv::Point2f(pose.GetNode(node).x * float(nodes.cols) / float(picture.width) - 0.5f,
                               pose.GetNode(node).y * float(nodes.rows) / float(picture.height) - 0.5f);
        };
        for (int y = 0; y < nodes.rows; ++y)
            for (int x = 0; x < nodes.cols; ++x) {
                const cv::Point2f here{float(x), float(y)};
                for (int node = 0; node < BodyPose::nodeNumber; ++node) {
                    if (!pose.GetNode(node).isDetected) continue;
                    const cv::Point2f away = here - cell(node);
                    float& value = nodes.ptr<float>(y, x)[node];
                    value = std::max(value, 0.9f * std::exp(-away.dot(away) / 2));
                }
                for (int limb = 0; limb < BodyPose::limbNumber; ++limb) {
                    auto& [first, second, size] = Lumora::BodyPoseConfig::limbs[size_t(limb)];
                    if (!pose.GetNode(first).isDetected || !pose.GetNode(second).isDetected) continue;
                    const cv::Point2f a = cell(first), d = cell(second) - a;
                    const float length = std::sqrt(d.dot(d)) + 1e-6f;
                    const float along = (here - a).dot(d) / length, across = std::abs((here - a).cross(d)) / length;
                    if (across > 1 || along < -1 || along > length + 1) continue;
                    float* value = pafs.ptr<float>(y, x) + 2 * limb;
                    value[0] = d.x / length, value[1] = d.y / length;
                }
            }
    }
};

// How large the picture is in which the game looks for people.
inline Lumora::BodyPoseScale GameScale() {
    engine::Library library(engine::AssetFolder());
    return library.Load<Lumora::BodyPoseDetectionManager>("bodypose/finder")->poseScaleLevel;
}

// A real one: a woman from the knees up, at the left of a wide picture.
inline cv::Mat Real() {
    engine::Picture file = engine::LoadPicture(engine::AssetFolder() / "bodypose/astronaut.png");
    cv::Mat picture(file.height, file.height * 16 / 9, CV_8UC4, cv::Scalar(0, 0, 0, 255));
    cv::Mat(file.height, file.width, CV_8UC4, file.pixels.data()).copyTo(picture.colRange(0, file.width));
    return picture;
}

}  // namespace people
