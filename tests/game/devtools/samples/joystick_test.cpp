/*
 * Moves a player across the picture and nearer to the camera, and checks where the knob of a
 * joystick goes. Sideways movement is the player's distance from the middle in inches, and the
 * second direction follows the player's size. Values are averaged over the detections, so the
 * steps depend on those before them and on how often each pose is shown.
 */
#include "game/devtools/samples/joystick.h"

#include <gtest/gtest.h>

#include "engine/ui/text.h"
#include "tests/game/bodypose/people.h"

using namespace Lumora;

TEST(Joystick, FollowsThePlaceAndTheSizeOfAPlayer) {
    engine::FrameLoop loop;
    engine::World world(loop);
    auto &base = world.Root().AddChild("base"), &knob = world.Root().AddChild("knob");
    // The circle is away from the origin and scaled, so a knob that ignored either would be found
    // out. Its rim is 2 units from its middle.
    base.position = {10, 5, 0};
    base.scale = {4, 4, 1};
    engine::Node& node = world.Root().AddChild("sample");
    node.SetActive(false);
    auto& joystick = node.Add<DepthEstimationSceneManager>();
    joystick.bodyPoseDetectionManager = world.Root().AddChild("poses").Add<BodyPoseDetectionManager>();
    joystick.depthPart = DepthEstimationSceneManager::DepthPart::ShoulderToShoulder;
    joystick.backCircle = base;
    joystick.frontCircle = knob;
    joystick.depthText = world.Root().AddChild("text").Add<engine::Text>();
    node.SetActive(true);
    loop.Run(0.02);

    // Raises one detection so many times, which fills the averages without running a frame, and
    // returns where the knob is then.
    auto see = [&](float x, float scale, int times, bool hasEyes = true) {
        auto detection = std::make_shared<BodyPoseDetection>();
        detection->frameSize = {1280, 720};
        detection->playerPoseByPlayerIndex = {PlayerPose{people::Standing(x, 300, scale)}};
        detection->playerPoseByPlayerIndex[0]->bodyPose.nodes[BodyPose::LeftEye].isDetected = hasEyes;
        for (int i = 0; i < times; ++i) joystick.bodyPoseDetectionManager->captureBodyPoseDetection.Raise(detection);
        return engine::vec2(knob.WorldPosition());
    };
    // The first averages are already right: 20 pixels are 2 inches, and so 0.4 of the way to the rim.
    const engine::vec2 first = see(660, 10, 1);
    // 660 is 20 pixels from the middle of a picture 1280 wide. At 10 pixels to an inch these are 2
    // inches, 0.4 of the way, and 0.4 of the rim's 2 units is 0.8, added to 10.
    EXPECT_NEAR(first.x, 10.8, 1e-3);
    EXPECT_NEAR(first.y, 5, 1e-3);
    EXPECT_EQ(see(100, 10, 50, false), first);  // without both eyes nothing counts
    EXPECT_GT(see(660, 20, 20).y, 5.1);         // nearer than until now
    // 560 pixels at 20 to an inch are 28 inches, far beyond the rim, so the knob is held at 10 +
    // 2. The average only approaches this, hence many detections and a wider tolerance.
    EXPECT_NEAR(see(1200, 20, 200).x, 12, 1e-2);
}
