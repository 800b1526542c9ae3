#include "game/bodypose/body_pose.h"

namespace Lumora {

const std::array<BodyPoseConfig::Limb, BodyPose::limbNumber> BodyPoseConfig::limbs{{
    {BodyPose::Chest, BodyPose::RightShoulder, 6.5},
    {BodyPose::Chest, BodyPose::LeftShoulder, 6.5},
    {BodyPose::RightShoulder, BodyPose::RightElbow, 11},
    {BodyPose::RightElbow, BodyPose::RightWrist, 10},
    {BodyPose::LeftShoulder, BodyPose::LeftElbow, 11},
    {BodyPose::LeftElbow, BodyPose::LeftWrist, 10},
    {BodyPose::Chest, BodyPose::RightHip, 20},
    {BodyPose::RightHip, BodyPose::RightKnee, 16},
    {BodyPose::RightKnee, BodyPose::RightAnkle, 15},
    {BodyPose::Chest, BodyPose::LeftHip, 20},
    {BodyPose::LeftHip, BodyPose::LeftKnee, 16},
    {BodyPose::LeftKnee, BodyPose::LeftAnkle, 15},
    {BodyPose::Chest, BodyPose::Nose, 8},
    {BodyPose::Nose, BodyPose::RightEye, 2.2},
    {BodyPose::RightEye, BodyPose::RightEar, 3},
    {BodyPose::Nose, BodyPose::LeftEye, 2.2},
    {BodyPose::LeftEye, BodyPose::LeftEar, 3},
}};

const std::array<std::string_view, BodyPose::nodeNumber> BodyPoseConfig::kPoseNodeNames{
    "Nose",      "Chest",     "RightShoulder", "RightElbow", "RightWrist", "LeftShoulder",
    "LeftElbow", "LeftWrist", "RightHip",      "RightKnee",  "RightAnkle", "LeftHip",
    "LeftKnee",  "LeftAnkle", "RightEye",      "LeftEye",    "RightEar",   "LeftEar"};
const std::array<std::string_view, BodyPose::nodeNumber> BodyPoseConfig::kPoseNodeShortNames{
    "NOS", "CHE", "RSH", "REL", "RWR", "LSH", "LEL", "LWR", "RHI",
    "RKN", "RAN", "LHI", "LKN", "LAN", "REY", "LEY", "REA", "LEA"};

BodyPose::BodyPose(std::span<const PoseNode, nodeNumber> from, FrameSpace frameSpace) : frameSpace(frameSpace) {
    std::copy(from.begin(), from.end(), nodes.begin());
}

float BodyPose::PixelsPerInch() const {
    if (pixelsPerInch_ >= 0) return pixelsPerInch_;

    std::array<float, BodyPoseConfig::measuredLimbs> scales;
    size_t count = 0;
    for (size_t i = 0; i < scales.size(); ++i) {
        auto& [firstIndex, secondIndex, refSize] = BodyPoseConfig::limbs[i];
        const PoseNode &first = GetNode(firstIndex), &second = GetNode(secondIndex);
        if (first.isDetected && second.isDetected)
            scales[count++] =
                float(std::hypot(double(first.x) - second.x, double(first.y) - second.y) / (refSize + 1e-9));
    }
    // Limbs that point at the camera look short, and a wrong node makes one too long: the mean of the second quarter.
    std::sort(scales.begin(), scales.begin() + count, std::greater());
    size_t begin = count / 4, end = count / 2;
    double sum = 0;
    for (size_t i = begin; i < end; ++i) sum += scales[i];
    return pixelsPerInch_ = float(sum / (double(end - begin) + 1e-9));
}

std::array<float, BodyPose::nodeNumber * BodyPose::valuesPerNode> BodyPose::ToArray() const {
    std::array<float, nodeNumber * valuesPerNode> values;
    auto next = values.begin();
    for (const PoseNode& node : nodes) next = std::ranges::copy(node.ToArray(), next).out;
    return values;
}

BodyPose BodyPose::FromArray(std::span<const float, nodeNumber * valuesPerNode> values, FrameSpace frameSpace) {
    BodyPose pose;
    for (size_t i = 0; i < pose.nodes.size(); ++i)
        pose.nodes[i] = PoseNode::FromArray(values.subspan(i * valuesPerNode, valuesPerNode));
    pose.frameSpace = frameSpace;
    return pose;
}

}  // namespace Lumora
