/*
 * Feeds made-up poses of a moving wrist to a movement detector and counts what it reports. The
 * fixture draws a standing person, shifts the wrist along a stroke and raises the detections on
 * the manager that the detector listens to. One test uses a bare detector for many directions and
 * speeds; the other drives the page around it with its list of points, its counter and its
 * warning. Both share the fixture's parameters and its running time.
 */
#include "game/devtools/samples/cardinal_movement.h"

#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"
#include "game/bodypose/pose_followers.h"
#include "game/tracking/motion/motion_node_controller.h"
#include "game/ui/widgets/dropdown.h"
#include "tests/game/bodypose/people.h"

using namespace Lumora;
using enum MeasurementDirection;

namespace {

// A person who is 70 inches tall, seen 30 times a second.
struct CardinalMovement : testing::Test {
    engine::LogCapture log;
    engine::FrameLoop loop;
    engine::World world{loop};
    CardinalPoseMovementDetector::Parameters parameters{
        .detectionManager = world.Root().AddChild("poses").Add<BodyPoseDetectionManager>(),
        .mainPoseNode = BodyPose::LeftWrist};
    // It runs on from one Move to the next, so the times given to the detector do not jump back.
    double time = 0;
    int counted = 0, tooClose = 0;

    // `strokes` times so many inches to the side or up, and back, each in so many seconds.
    void Move(engine::vec2 inches, int strokes, double seconds, float scale = 8) {
        for (double passed = 0; passed < strokes * seconds; passed += 1. / 30, time += 1. / 30) {
            BodyPose pose = people::Standing(640, 200, scale);
            const float nose = pose.GetNode(BodyPose::Nose).y;
            // From the nose to the knees it is 0.65 of the height, that is 45.5 of 70 inches. Both
            // knees are put there so that the height can be worked out from the pose.
            for (int knee : {BodyPose::LeftKnee, BodyPose::RightKnee})
                pose.nodes[size_t(knee)].y = nose + 0.65f * 70 * pose.PixelsPerInch();
            // Goes evenly from 0 to 1 and back within a stroke. With strokes of 0.5 seconds it is
            // 0.5 after 0.125 seconds, 1 after 0.25 and 0 again at the end.
            const float part = 1 - std::abs(1 - 2 * float(std::fmod(passed, seconds) / seconds));
            PoseNode& wrist = pose.nodes[BodyPose::LeftWrist];
            wrist.x += inches.x * part * scale;
            // Rows of a picture are counted downwards, so moving up takes away from y.
            wrist.y -= inches.y * part * scale;
            auto detection = std::make_shared<BodyPoseDetection>();
            detection->frameSize = {1280, 720};
            detection->playerPoseByPlayerIndex = {PlayerPose{pose, time}};
            // Listeners are called directly, with the time in the pose, so no frame has to run
            // between two detections.
            parameters.detectionManager->captureBodyPoseDetection.Raise(detection);
        }
    }
    template <class T>
    T& Add(const char* name) {
        return world.Root().AddChild(name).Add<T>();
    }
    // Each call makes its own detector, so no case inherits strokes or a height from the one
    // before.
    int Count(MeasurementDirection direction, engine::vec2 inches, double seconds) {
        parameters.measurementDirection = direction;
        CardinalPoseMovementDetector detector(parameters);
        counted = tooClose = 0;
        // The event also tells of movements that are not valid; these are kept apart and do not
        // enter the result.
        detector.emitEvent.Add(world, [this](bool isValid) { ++(isValid ? counted : tooClose); });
        Move({}, 1, 0.1);  // it learns how tall they are
        Move(inches, 5, seconds);
        return counted;
    }
};

}  // namespace

TEST_F(CardinalMovement, CountsQuickStrokesInItsDirections) {
    // Every case has five strokes, each out and back. One direction counts 5 and an axis with both
    // counts 10. LeftOnly counts the way back of a stroke to the right. 20 inches in a quarter of
    // a second make 80 inches a second and count; in 1.5 seconds they make about 13 and do not. 6
    // inches are too few even when they are quick.
    const struct {
        MeasurementDirection direction;
        engine::vec2 inches;
        double seconds;
        int count;
    } cases[] = {{UpOnly, {0, 20}, 0.5, 5},   {Vertical, {0, 20}, 0.5, 10},   {UpOnly, {0, 20}, 3, 0},
                 {Vertical, {0, 20}, 3, 0},   {Horizontal, {0, 20}, 0.5, 0},  {RightOnly, {20, 0}, 0.5, 5},
                 {LeftOnly, {20, 0}, 0.5, 5}, {Horizontal, {20, 0}, 0.5, 10}, {Vertical, {0, 6}, 0.5, 0},
                 {DownOnly, {0, 20}, 0.5, 5}};
    for (auto& [direction, inches, seconds, count] : cases)
        EXPECT_EQ(Count(direction, inches, seconds), count) << engine::EnumName(direction) << " in " << seconds;
}

TEST_F(CardinalMovement, ThePageCountsForTheChosenPoint) {
    engine::Node& node = world.Root().AddChild("page");
    // The node stays off until everything is linked, so that the page starts with its parts in
    // place.
    node.SetActive(false);
    auto& page = node.Add<PoseMovementHandler>();
    page.movementDetectionParam = parameters;
    page.indicator = Add<MotionNodeController>("marks");
    page.counterLabel = Add<engine::Text>("count");
    page.distanceWarningLabel = Add<engine::Text>("warning");
    auto& dropdown = node.Add<Durazi::Dropdown>();
    dropdown.button = Add<engine::Button>("button");
    dropdown.label = Add<engine::Text>("label");
    page.poseDropdownMenu = dropdown;
    auto& follower = node.Add<BodyPoseFollower>();
    follower.bodyPoseDetectionManager = parameters.detectionManager;
    // The order here is the order of the choices: 0 is the nose and 1 the left wrist.
    for (auto point : {BodyPose::Nose, BodyPose::LeftWrist}) {
        follower.poseNodes.push_back(Add<MotionBodyNode>("point"));
        follower.poseNodes.back()->nodeIndex = point;
    }
    page.poseFollower = follower;
    node.SetActive(true);
    loop.Run(0.02);
    // The page begins with the main point of the parameters, although it is the second in the
    // list.
    EXPECT_EQ(dropdown.label->text, "LeftWrist");

    Move({}, 1, 0.1);
    Move({0, 20}, 3, 0.5);
    EXPECT_EQ(page.counterLabel->text, "3");
    EXPECT_FALSE(page.distanceWarningLabel->GetNode().IsActive());
    // At 21 pixels to an inch a picture 720 high holds about 34 inches; at 8 it held 90.
    Move({}, 1, 0.1, 21);  // less than 36 inches of the player fit into the picture
    EXPECT_TRUE(page.distanceWarningLabel->GetNode().IsActive());

    // Choosing the nose clears the count and moves the indicator to that point. The wrist's
    // strokes below then count for nothing, as the nose stays still.
    dropdown.ValueChangedByUser.Raise(0);
    EXPECT_EQ(page.counterLabel->text, "0");
    EXPECT_EQ(page.indicator->node.Get(), follower.poseNodes[0].Get());
    Move({0, 20}, 3, 0.5);
    EXPECT_EQ(page.counterLabel->text, "0");
}
