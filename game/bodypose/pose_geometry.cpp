#include "game/bodypose/pose_geometry.h"

#include <limits>
#include <opencv2/core/mat.hpp>

#include "engine/base/format.h"

namespace Lumora {

namespace {

template <class T>
cv::Point_<T> Flip(cv::Point_<T> p, bool horizontally, bool vertically, const cv::Size2d& size) {
    if (horizontally) p.x = T(size.width) - p.x;
    if (vertically) p.y = T(size.height) - p.y;
    return p;
}

template <class T>
cv::Point_<T> ToRaw(cv::Point_<T> p, FrameSpace from, const ProcessFrame::TransformInfo& info) {
    if (from == FrameSpace::Process) {
        const cv::Rect& crop = info.processFrameCrop;
        const cv::Size2d& size = info.processFrameSize;
        p = Flip(p, info.processFrameFlipH, info.processFrameFlipV, size);
        p = {p.x * (T(crop.width) / T(size.width)) + T(crop.x), p.y * (T(crop.height) / T(size.height)) + T(crop.y)};
    } else if (from == FrameSpace::Display) {
        p = Flip(p, info.displayFrameFlipH, info.displayFrameFlipV, info.displayFrameSize);
        p += cv::Point_<T>(T(info.displayFrameCrop.x), T(info.displayFrameCrop.y));
    }
    return p;
}

template <class T>
cv::Point_<T> FromRaw(cv::Point_<T> p, FrameSpace to, const ProcessFrame::TransformInfo& info) {
    if (to == FrameSpace::Process) {
        const cv::Rect& crop = info.processFrameCrop;
        const cv::Size2d& size = info.processFrameSize;
        p = {T(size.width) * (p.x - T(crop.x)) / T(crop.width), T(size.height) * (p.y - T(crop.y)) / T(crop.height)};
        return Flip(p, info.processFrameFlipH, info.processFrameFlipV, size);
    }
    if (to == FrameSpace::Display) {
        p -= cv::Point_<T>(T(info.displayFrameCrop.x), T(info.displayFrameCrop.y));
        return Flip(p, info.displayFrameFlipH, info.displayFrameFlipV, info.displayFrameSize);
    }
    return p;
}

}  // namespace

void BodyPoseUtils::TransformFrameSpace(BodyPose& pose, FrameSpace to, const ProcessFrame::TransformInfo& info) {
    if (pose.frameSpace == to) return;
    for (FrameSpace space : {pose.frameSpace, to})
        if (space != FrameSpace::Raw && space != FrameSpace::Process && space != FrameSpace::Display)
            throw std::invalid_argument(engine::Format(
                "Frame space transform for type BodyPose not yet implemented for {0} to {1}", pose.frameSpace, to));

    for (PoseNode& node : pose.nodes) {
        if (to == FrameSpace::Process) {
            cv::Point2d p = FromRaw(ToRaw(node.ToOpenCvPoint(), pose.frameSpace, info), to, info);
            node.x = float(std::nearbyint(p.x)), node.y = float(std::nearbyint(p.y));
        } else {
            cv::Point2f p = FromRaw(ToRaw(cv::Point2f(node.x, node.y), pose.frameSpace, info), to, info);
            node.x = p.x, node.y = p.y;
        }
    }
    pose.frameSpace = to;
    pose.InvalidatePpi();
}

cv::Point2d BodyPoseUtils::TransformFrameSpace(cv::Point2d point, FrameSpace from, FrameSpace to,
                                               const ProcessFrame::TransformInfo& info) {
    return from == to ? point : FromRaw(ToRaw(point, from, info), to, info);
}

double BodyPoseUtils::NodeDistance(const PoseNode& a, const PoseNode& b) {
    return std::hypot(double(a.x) - b.x, double(a.y) - b.y);
}

cv::Point2d BodyPoseUtils::Node2PosPoint(const PoseNode& node) {
    return node.isDetected ? node.ToOpenCvPoint() : cv::Point2d(-1, -1);
}

void BodyPoseUtils::ScaleRawNodes(std::vector<RawPoseNode>& nodes, double xScale, double yScale) {
    for (RawPoseNode& node : nodes) {
        node.x = int(std::nearbyint(node.x * xScale));
        node.y = int(std::nearbyint(node.y * yScale));
    }
}

engine::vec2 BodyPoseUtils::ComputeKnobPoint(const BodyPose& pose, std::span<const NodeIndexWithRatio> nodes) {
    engine::vec2 sum(0);
    for (auto& [index, ratio] : nodes) {
        const PoseNode& node = pose.GetNode(index);
        if (!node.isDetected) return engine::vec2(0);
        sum += ratio * node.ToVector2();
    }
    return sum;
}

double BodyPoseVisualFeature::ColorSimilarityScore(const std::array<uint8_t, 3>& a, const std::array<uint8_t, 3>& b,
                                                   double sigma) {
    double distance = std::hypot(double(a[0]) - b[0], double(a[1]) - b[1], double(a[2]) - b[2]);
    return BasicUtils::Gaussian(distance, sigma);
}

double BodyPoseVisualFeature::ComputeDistanceScore(const BodyPoseVisualFeature& other,
                                                   double colorScoreSumSigma) const {
    double sum = 0;
    for (size_t i = 0; i < data.size(); ++i) sum += ColorSimilarityScore(data[i], other.data[i], 50);
    return 1 - BasicUtils::Gaussian(sum, colorScoreSumSigma);
}

BodyPoseVisualFeature BodyPoseUtils::ComputeVisualFeature(const BodyPose& pose, const cv::Mat& frame) {
    BodyPoseVisualFeature feature;
    const PoseNode& chest = pose.GetNode(BodyPose::Chest);
    if (!chest.isDetected) return feature;

    auto orChest = [&](int index) {
        return (pose.GetNode(index).isDetected ? pose.GetNode(index) : chest).ToVector2();
    };
    std::array path{orChest(BodyPose::LeftHip), chest.ToVector2(), orChest(BodyPose::RightHip)};
    for (int i = 0; i < BodyPoseVisualFeature::samples; ++i) {
        // The chest is the end of the first segment, and not sampled again.
        int segment = i > BodyPoseVisualFeature::segmentLength;
        float t = float(i - segment * BodyPoseVisualFeature::segmentLength) / BodyPoseVisualFeature::segmentLength;
        engine::vec2 point = path[size_t(segment) + 1] * t + path[size_t(segment)] * (1 - t);
        const uint8_t* pixel =
            frame.ptr(std::clamp(int(point.y), 0, frame.rows - 1), std::clamp(int(point.x), 0, frame.cols - 1));
        std::copy_n(pixel, 3, feature.data[size_t(i)].begin());
    }
    return feature;
}

void BodyPoseUtils::PerformAutoFlipAsFrontFacingBodyPose(BodyPose& pose) {
    using Pair = std::pair<int, int>;
    static constexpr Pair arms[]{{BodyPose::LeftShoulder, BodyPose::RightShoulder},
                                 {BodyPose::LeftElbow, BodyPose::RightElbow},
                                 {BodyPose::LeftWrist, BodyPose::RightWrist}};
    static constexpr Pair legs[]{{BodyPose::LeftHip, BodyPose::RightHip},
                                 {BodyPose::LeftKnee, BodyPose::RightKnee},
                                 {BodyPose::LeftAnkle, BodyPose::RightAnkle}};
    static constexpr Pair face[]{{BodyPose::LeftEye, BodyPose::RightEye}, {BodyPose::LeftEar, BodyPose::RightEar}};

    for (std::span<const Pair> group :
         {std::span<const Pair>(arms), std::span<const Pair>(legs), std::span<const Pair>(face)}) {
        // The first pair decides for the group.
        const PoseNode &left = pose.GetNode(group[0].first), &right = pose.GetNode(group[0].second);
        if (!left.isDetected || !right.isDetected || left.x >= right.x) continue;
        for (auto [a, b] : group) std::swap(pose.nodes[size_t(a)], pose.nodes[size_t(b)]);
    }
}

cv::Rect2d BodyPoseExtensions::RawBox(const BodyPose& pose) {
    double minX = std::numeric_limits<double>::max(), minY = minX, maxX = -minX, maxY = -minX;
    for (const PoseNode& node : pose.nodes)
        if (node.isDetected) BasicUtils::UpdateMinMaxCoordinateValues(node.ToOpenCvPoint(), minX, maxX, minY, maxY);
    return {minX, minY, maxX - minX, maxY - minY};
}

std::optional<cv::Rect2d> BodyPoseExtensions::HeadBox(const BodyPose& pose) {
    constexpr float kNoseToHeadTopInInch = 6, kNoseToHeadBottomInInch = 4, kHeadWidthInInch = 8;
    float scale = pose.PixelsPerInch();
    const PoseNode& nose = pose.GetNode(BodyPose::Nose);
    if (scale == 0 || !nose.isDetected) return {};
    return cv::Rect2d(nose.x - scale * kHeadWidthInInch / 2, nose.y - scale * kNoseToHeadTopInInch,
                      scale * kHeadWidthInInch, scale * (kNoseToHeadTopInInch + kNoseToHeadBottomInInch));
}

std::optional<std::vector<engine::vec2>> BodyPoseExtensions::BodyBox(const BodyPose& pose) {
    std::vector<engine::vec2> outline;
    for (int index :
         {BodyPose::RightShoulder, BodyPose::Chest, BodyPose::LeftShoulder, BodyPose::LeftHip, BodyPose::RightHip})
        if (pose.GetNode(index).isDetected) outline.push_back(pose.GetNode(index).ToVector2());
    if (outline.size() < 4) return {};
    return outline;
}

engine::vec2 BodyPoseExtensions::ComputeHandPoint(const BodyPose& pose, bool isLeft) {
    constexpr float kHandExtendDistanceOverForearmRatio = 1.f / 3;
    const PoseNode& wrist = pose.GetNode(isLeft ? BodyPose::LeftWrist : BodyPose::RightWrist);
    const PoseNode& elbow = pose.GetNode(isLeft ? BodyPose::LeftElbow : BodyPose::RightElbow);
    if (!wrist.isDetected || !elbow.isDetected) return engine::vec2(0);
    return wrist.ToVector2() + (wrist.ToVector2() - elbow.ToVector2()) * kHandExtendDistanceOverForearmRatio;
}

}  // namespace Lumora
