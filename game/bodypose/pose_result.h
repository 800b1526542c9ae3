// What the pose network sees in one picture, before anybody knows which person is which player.
#pragma once
#include "game/bodypose/body_pose.h"

namespace Lumora {

// A peak of a heat map: a place where a body node may be.
struct RawPoseNode {
    int x = 0, y = 0;      // pixels
    float confidence = 0;  // the map's value
    int uniqueId = -1;     // its place among all nodes of the picture
    bool isDetected = false;
};

// The colours along a person's body, from hip to chest to hip: how tracking tells players apart.
struct BodyPoseVisualFeature {
    static constexpr int segments = 2, segmentLength = 6, samples = segments * segmentLength + 1;

    std::array<std::array<uint8_t, 3>, samples> data{};  // red, green, blue

    static double ColorSimilarityScore(const std::array<uint8_t, 3>&, const std::array<uint8_t, 3>&, double sigma);
    // Rises from 0 towards 1 the more samples agree.
    double ComputeDistanceScore(const BodyPoseVisualFeature& other, double colorScoreSumSigma) const;
};

struct BodyPoseResult {
    std::vector<BodyPose> bodyPoses;                        // in process-frame space
    std::vector<BodyPoseVisualFeature> poseVisualFeatures;  // one for each pose
    std::vector<std::vector<RawPoseNode>> rawNodeLists;     // by node index
    double inferenceTime = 0;                               // milliseconds
};

}  // namespace Lumora
