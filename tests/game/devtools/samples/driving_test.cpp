/*
 * Places two hands by hand and checks the angle to which the steering wheel settles. The steps
 * build on each other: one hand alone does nothing, two hands set a middle, and after that a
 * single hand can go on steering around it until both are gone.
 */
#include "game/devtools/samples/driving.h"

#include <gtest/gtest.h>

#include "game/bodypose/pose_followers.h"

using namespace Lumora;

TEST(Driving, TwoHandsTurnTheWheelAndOneGoesOn) {
    engine::FrameLoop loop;
    engine::World world(loop);
    auto &left = world.Root().AddChild("left"), &right = world.Root().AddChild("right");
    engine::Node& node = world.Root().AddChild("wheel");
    node.SetActive(false);
    auto& wheel = node.Add<DrivingMovementController>();
    wheel.leftWristNode = left.Add<InGameBodyPoseNodeFollower>();
    wheel.rightWristNode = right.Add<InGameBodyPoseNodeFollower>();
    node.SetActive(true);
    // The wheel gets time to settle before its angle is read, so the values below are where it
    // comes to rest.
    auto after = [&](double seconds) {
        for (double passed = 0; passed < seconds; passed += 1. / 60) loop.Run(1. / 60);
        return wheel.steeringWheelRotation;
    };

    // One hand alone has no middle to turn around.
    left.SetActive(false);
    right.position = {3, -1, 0};
    EXPECT_EQ(after(2), 0);

    left.SetActive(true);
    left.position = {-3, 1, 0};
    // The line between the hands falls by 2 over 6, which is 18.43 degrees. The expected angles
    // fit 1.2 times what exceeds 10 degrees: 8.43 * 1.2 = 10.1.
    EXPECT_NEAR(after(2), 10.1, 0.05);
    left.SetActive(false);
    after(2);
    right.position = {3, -2, 0};
    // The middle is still at 0, 0 from when both hands were there. From it 2 down over 3 is 33.69
    // degrees, and 23.69 * 1.2 = 28.4.
    EXPECT_NEAR(after(2), 28.4, 0.05);
    right.position = {3, 0.5, 0};  // so little counts as straight on
    EXPECT_NEAR(after(2), 0, 0.01);
    right.position = {3, 3, 0};
    // A hand above the middle turns the other way: 45 degrees give 35 * 1.2 = 42.
    EXPECT_NEAR(after(2), -42, 0.05);
    right.SetActive(false);
    EXPECT_NEAR(after(3), 0, 0.01);
}
