/*
 * Checks when a detector counts as needed, through its own flag or through requests handed along a
 * chain of other detectors, and how pose nodes turn into arrays and back and move under a
 * transform.
 */
#include "game/tracking/detector.h"

#include <gtest/gtest.h>

#include "game/tracking/pose_node.h"

using namespace Lumora;

namespace {
struct TestDetector : CvDetector {
    void ExecuteDetectionIfNeeded(const ProcessFrame&, bool, double) override {}
};
}  // namespace

TEST(Detector, IsNeededWhileAnybodyNeedsIt) {
    TestDetector detector, between, wanted;
    detector.requestedProcessFrameResolution = 256;
    detector.MakeExternalRequestForDetectionIfNeeded(between);
    between.MakeExternalRequestForDetectionIfNeeded(wanted);
    std::vector<int> requests;
    detector.SubmitMaxProcessFrameResRequest(requests);
    EXPECT_TRUE(requests.empty());
    wanted.shouldDetect = true;
    detector.SubmitMaxProcessFrameResRequest(requests);
    EXPECT_EQ(requests, std::vector{256});
    EXPECT_TRUE(detector.WasNeeded());
    // Cutting the middle link is enough, although the detector at the end of the chain still wants
    // to detect.
    detector.RetractExternalRequestForDetectionIfNeeded(between);
    EXPECT_FALSE(detector.DetectionNeeded());
    {
        // Goes out of scope without retracting, so its request must end with it.
        TestDetector gone;
        gone.shouldDetect = true;
        detector.MakeExternalRequestForDetectionIfNeeded(gone);
        EXPECT_TRUE(detector.DetectionNeeded());
    }
    EXPECT_FALSE(detector.DetectionNeeded());
}

TEST(PoseNode, SurvivesItsListForm) {
    for (PoseNode node : {PoseNode{1.5f, 2, true}, PoseNode{3, 4, false}})
        EXPECT_EQ(PoseNode::FromArray(node.ToArray()), node);
    EXPECT_FALSE(PoseNode::FromArray(std::array{1.f, 2.f, 0.5f}).isDetected);
}

TEST(PoseNode, MovesInWholePixels) {
    PoseNode3d node{10, 10, 1, 1, true};
    // x comes to 10.7 and y to 9.3, so 10 and 9 show that the fraction is dropped; rounding would
    // give 11 for x.
    node.ApplyTransform({1, 0, 0.7, 0, 1, -0.7});
    EXPECT_EQ(node.x, 10);
    EXPECT_EQ(node.y, 9);
}
