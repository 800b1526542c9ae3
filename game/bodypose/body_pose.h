// One person as the camera sees them: 18 body nodes, and how large the person appears.
#pragma once
#include "game/tracking/pose_node.h"
#include "game/tracking/process_frame.h"

namespace Lumora {

// Poses are values: a copy is a pose of its own.
class BodyPose {
public:
    // Pictures are mirrored, so the player's real right hand is LeftWrist, on the right of the screen.
    enum NodeIndex : int {
        Nose,
        Chest,  // the point between the shoulders
        RightShoulder,
        RightElbow,
        RightWrist,
        LeftShoulder,
        LeftElbow,
        LeftWrist,
        RightHip,
        RightKnee,
        RightAnkle,
        LeftHip,
        LeftKnee,
        LeftAnkle,
        RightEye,
        LeftEye,
        RightEar,
        LeftEar
    };
    static constexpr int nodeNumber = 18, limbNumber = 17;

    BodyPose() = default;
    BodyPose(std::span<const PoseNode, nodeNumber> nodes, FrameSpace frameSpace);

    const PoseNode& GetNode(int nodeIndex) const { return nodes[size_t(nodeIndex)]; }
    // The left node first: {LeftShoulder, RightShoulder}.
    std::array<PoseNode, 2> ShoulderList() const { return {GetNode(LeftShoulder), GetNode(RightShoulder)}; }
    std::array<PoseNode, 2> ElbowList() const { return {GetNode(LeftElbow), GetNode(RightElbow)}; }
    std::array<PoseNode, 2> WristList() const { return {GetNode(LeftWrist), GetNode(RightWrist)}; }
    std::array<PoseNode, 2> HipList() const { return {GetNode(LeftHip), GetNode(RightHip)}; }
    std::array<PoseNode, 2> KneeList() const { return {GetNode(LeftKnee), GetNode(RightKnee)}; }
    std::array<PoseNode, 2> AnkleList() const { return {GetNode(LeftAnkle), GetNode(RightAnkle)}; }
    std::array<PoseNode, 2> EyeList() const { return {GetNode(LeftEye), GetNode(RightEye)}; }
    std::array<PoseNode, 2> EarList() const { return {GetNode(LeftEar), GetNode(RightEar)}; }

    // How many pixels of the pose's frame space an inch of this body covers; 0 when too little of it is seen. A new
    // pose answers 0 until InvalidatePpi, which everybody calls who has written nodes.
    float PixelsPerInch() const;
    void InvalidatePpi() { pixelsPerInch_ = -1; }

    // For each node x, y, and 1 or 0.
    static constexpr int valuesPerNode = 3;
    std::array<float, nodeNumber * valuesPerNode> ToArray() const;
    static BodyPose FromArray(std::span<const float, nodeNumber * valuesPerNode> values, FrameSpace frameSpace);

    std::array<PoseNode, nodeNumber> nodes{};
    FrameSpace frameSpace = FrameSpace::Raw;

private:
    mutable float pixelsPerInch_ = 0;  // negative: not computed yet
};

struct PlayerPose {
    BodyPose bodyPose;
    double frameTime = 0;  // seconds: when the camera took the picture
    int playerIndex = 0;
};
// By player; empty where a player was not found.
using PlayerPoses = std::vector<std::optional<PlayerPose>>;

namespace BodyPoseConfig {

struct Limb {
    BodyPose::NodeIndex first, second;
    double refSize;  // inches
};
// The order in which limbs are drawn, and in which the pose network gives their fields. The last four, those of the
// face, say nothing about a body's size.
extern const std::array<Limb, BodyPose::limbNumber> limbs;
inline constexpr int measuredLimbs = 13;
extern const std::array<std::string_view, BodyPose::nodeNumber> kPoseNodeNames, kPoseNodeShortNames;

}  // namespace BodyPoseConfig
}  // namespace Lumora
