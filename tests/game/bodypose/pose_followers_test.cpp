#include "game/bodypose/pose_followers.h"

#include <gtest/gtest.h>

#include "engine/graphics/renderer.h"
#include "people.h"

using namespace Lumora;
using engine::vec2, engine::vec3;

namespace {

struct PoseFollowers : testing::Test {
    engine::FrameLoop loop;
    engine::World world{loop};
    BodyPoseDetectionManager& manager = world.Root().AddChild("poses").Add<BodyPoseDetectionManager>();
    engine::Node& picture = world.Root().AddChild("picture");
    std::shared_ptr<BodyPoseDetection> detection = std::make_shared<BodyPoseDetection>();

    PoseFollowers() {
        detection->frameSize = {1280, 720};
        detection->playerPoseByPlayerIndex = {PlayerPose{people::Standing(320, 180, 10)}};
        picture.size = {16, 9};
    }
    BodyPose& Pose() { return detection->playerPoseByPlayerIndex[0]->bodyPose; }
    template <class T>
    T& Add(const char* name) {  // not running yet
        engine::Node& node = world.Root().AddChild(name);
        node.SetActive(false);
        return node.Add<T>();
    }
};

}  // namespace

TEST_F(PoseFollowers, FillMotionNodes) {
    auto &chest = Add<MotionBodyNode>("chest"), &nose = Add<MotionBodyNode>("nose");
    chest.nodeIndex = BodyPose::Chest;
    auto& between = Add<MotionExtensionNode>("between");
    between.firstNode = chest;
    between.secondNode = nose;
    between.ratio = 0.5;
    auto& follower = Add<BodyPoseFollower>("follower");
    follower.bodyPoseDetectionManager = manager;
    follower.poseNodes = {chest, nose};
    follower.derivedNodes = {between};
    follower.GetNode().SetActive(true);
    between.GetNode().SetActive(true);
    loop.Run(0.02);
    EXPECT_FALSE(between.GetNode().IsActive());

    manager.captureBodyPoseDetection.Raise(detection);
    EXPECT_EQ(chest.normalizedPosition, vec3(-0.25, 0.25, 0));
    EXPECT_EQ(chest.framePosition, vec3(-320, 540, 0));
    EXPECT_NEAR(chest.poseScale, 0.5, 1e-4);
    EXPECT_NEAR(between.framePosition.y, 580, 1e-3);
    EXPECT_TRUE(between.GetNode().IsActive());
    EXPECT_EQ(BodyPoseFollower::GetFramePositionForPoseNode({100, 720}, {1280, 720}), vec3(0));

    Pose().nodes[BodyPose::Nose].isDetected = false;
    for (int i = 0; i < 6; ++i) {
        loop.Run(0.1);
        manager.captureBodyPoseDetection.Raise(detection);
    }
    EXPECT_TRUE(chest.GetNode().IsActive());
    EXPECT_FALSE(nose.GetNode().IsActive());
    EXPECT_FALSE(between.GetNode().IsActive());
    detection->playerPoseByPlayerIndex[0].reset();
    manager.captureBodyPoseDetection.Raise(detection);
    EXPECT_FALSE(follower.GetNode().IsActive());
}

TEST_F(PoseFollowers, ALineEndsAtTheFirstPointThatIsNotSeen) {
    auto& follower = Add<InGameBodyPoseLineFollower>("line");
    auto& line = follower.GetNode().Add<engine::LineRenderer>();
    follower.bodyPoseDetectionManager = manager;
    follower.frameRectTransform = picture;
    follower.lineRenderer = line;
    using enum InGameBodyPoseUtils::PoseNodeType;
    follower.checkPoints = {{Body, BodyPose::Chest}, {Hand, BodyPose::Nose, Handedness::Left}, {Body, BodyPose::Nose}};
    follower.GetNode().SetActive(true);
    manager.captureBodyPoseDetection.Raise(detection);
    EXPECT_EQ(line.points.size(), 3u);
    Pose().nodes[BodyPose::LeftWrist].isDetected = false;
    manager.captureBodyPoseDetection.Raise(detection);
    ASSERT_EQ(line.points.size(), 1u);
    EXPECT_EQ(line.points[0], vec3(-4, 2.25, 0));
}

TEST_F(PoseFollowers, AnObjectHidesWhenItsPointIsLost) {
    auto& follower = Add<InGameBodyPoseNodeFollower>("hat");
    follower.bodyPoseDetector = manager;
    follower.frameRectTransform = picture;
    follower.point.nodeIndex = BodyPose::Chest;
    follower.GetNode().SetActive(true);
    loop.Run(1);
    EXPECT_TRUE(follower.GetNode().IsActive());  // it was never placed
    BodyPoseNormalizer::Normalize(CoordinateSpace::AspectNormalize, *detection);
    manager.captureAspectNormalizedDetection.Raise({detection, detection});
    EXPECT_EQ(follower.GetNode().position, vec3(-4, 2.25, 0));
    loop.Run(0.3);
    EXPECT_TRUE(follower.GetNode().IsActive());
    loop.Run(0.3);
    EXPECT_FALSE(follower.GetNode().IsActive());
    manager.captureAspectNormalizedDetection.Raise({detection, detection});
    EXPECT_TRUE(follower.GetNode().IsActive());
}
