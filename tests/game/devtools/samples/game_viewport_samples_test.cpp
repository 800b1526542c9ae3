/*
 * Shows made-up players to two samples that help people to stand rightly before the camera, and
 * reads the instructions they write. The fixture sets up tracking without a camera, adds a sample
 * to a node that is still switched off, and sends detections to the tracking and to the sample's
 * manager. Time moves on only as the tests move it, so waits of seconds or minutes can be checked
 * at their limits.
 */
#include "game/devtools/samples/game_viewport_samples.h"

#include <gtest/gtest.h>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/ui/text.h"
#include "tests/game/bodypose/people.h"

using namespace Lumora;
using enum GameViewportController::RequirementViolation;

namespace {

struct GameViewportSamples : testing::Test {
    engine::LogCapture log;
    engine::ManualClock clock;
    engine::FrameLoop loop;
    engine::World world{loop};
    engine::Text& text = world.Root().AddChild("text").Add<engine::Text>();
    engine::Ref<BodyPoseDetectionManager> poses = world.Root().AddChild("poses").Add<BodyPoseDetectionManager>();
    // It is asked of the class and not of one manager, so it can be looked at without holding the
    // tracking.
    GameViewportController& framing = CvDetectionManager::GetGameViewportController();

    CvDetectionManager& AddTracking(int players) {
        engine::Node& node = world.Root().AddChild("tracking");
        // Off while the fields are set, so that the manager starts with them. Without a start of
        // its own, the people come from See.
        node.SetActive(false);
        auto& manager = node.Add<CvDetectionManager>();
        manager.autoStart = false;
        manager.numOfPlayers = players;
        manager.frameProviderType = CvDetectionManager::FrameProviderType::VideoClip;
        node.SetActive(true);
        loop.Run(0);
        return manager;
    }
    // Shows the same people 30 times a second for so long. Someone who is missing is given as
    // nullopt and keeps the place in the list, so that the others keep their numbers.
    void See(CvDetectionManager& tracking, std::vector<std::optional<BodyPose>> people, double seconds) {
        for (double passed = 0; passed < seconds; passed += 1. / 30) {
            auto detection = std::make_shared<BodyPoseDetection>();
            detection->frameSize = {1280, 720};
            detection->transformInfo = ProcessFrame::TransformInfo::DefaultInfo(cv::Mat(720, 1280, CV_8UC4));
            for (auto& pose : people)
                detection->playerPoseByPlayerIndex.push_back(pose ? std::optional(PlayerPose{*pose}) : std::nullopt);
            // The steady clock and the loop go forward together, for code may measure by either.
            clock.steadySeconds += 1. / 30;
            loop.Run(1. / 30);
            // Tracking hears of the players first, so that a sample which then gets the poses
            // finds the framing already up to date.
            tracking.captureGameViewportInput.Raise(detection);
            poses->captureBodyPoseDetection.Raise(detection);
        }
    }
    template <class T>
    T& Add(std::function<void(T&)> prepare) {
        engine::Node& node = world.Root().AddChild("sample");
        node.SetActive(false);
        T& sample = node.Add<T>();
        prepare(sample);
        node.SetActive(true);
        loop.Run(0.02);
        return sample;
    }
};

}  // namespace

TEST_F(GameViewportSamples, TellEachPlayerWhatIsWrong) {
    CvDetectionManager& tracking = AddTracking(2);
    Add<GameViewportAutoConfig>([this](auto& sample) {
        sample.numPlayers = 2;
        sample.instructionText = text;
    });
    // The first player is drawn at 2 pixels to an inch and so is too far away; the second is not
    // there at all. At 12 pixels below both are fine and the text is empty.
    See(tracking, {people::Standing(960, 300, 2), std::nullopt}, 1);
    EXPECT_EQ(text.text, "Player 1 move forward\nPlayer 2 step into the view of the camera\n");
    See(tracking, {people::Standing(960, 300, 12), people::Standing(320, 300, 12)}, 1);
    EXPECT_EQ(text.text, "");
    // After 298 seconds nothing has changed, and 3 more bring the next step, so the wait is about
    // five minutes. Only the loop runs here and the manual clock stands still.
    for (int i = 0; i < 2980; ++i) loop.Run(0.1);
    EXPECT_EQ(text.text, "");
    for (int i = 0; i < 30; ++i) loop.Run(0.1);
    EXPECT_EQ(text.text, "Move to next setup step!");
    // Once the step is done, players who walk away do not bring the instructions back.
    See(tracking, {std::nullopt, std::nullopt}, 1);
    EXPECT_EQ(text.text, "Move to next setup step!");
}

TEST_F(GameViewportSamples, AGestureInTheMiddleFreezesTheFrame) {
    CvDetectionManager& tracking = AddTracking(1);
    Add<GameViewportCalibrationManager>([this](auto& sample) {
        sample.bodyPoseDetectionManager = poses;
        sample.instructionText = text;
    });
    // Returns the text that stands there after the pose was held for so long.
    auto see = [&](float chestX, float hands, double seconds) {  // how high the hands are above the elbows, in inches
        BodyPose pose = people::Standing(chestX, 300, 8);
        // 8 pixels are an inch here, so hands that are 10 inches up stand 80 pixels above the
        // elbows, and 40 to the side of them.
        for (auto [elbow, wrist] : {std::pair(BodyPose::LeftElbow, BodyPose::LeftWrist),
                                    std::pair(BodyPose::RightElbow, BodyPose::RightWrist)})
            pose.nodes[size_t(wrist)] = {pose.GetNode(elbow).x + 40, pose.GetNode(elbow).y - hands * 8, true};
        // The wrists were moved by hand, so a size worked out from the earlier pose must not be
        // kept.
        pose.InvalidatePpi();
        See(tracking, {pose}, seconds);
        return text.text;
    };
    const std::string middle = "Move to the middle of the camera's field of view";
    // 0.66 of the width is 845 pixels and outside the middle, 0.64 is 819 and inside. Raised hands
    // do not help while the player is outside.
    EXPECT_EQ(see(0.66f * 1280, 10, 2), middle);
    // The middle has to be held: 0.9 seconds are too short, and 0.2 more are enough. Hands 4
    // inches above the elbows do not count as raised.
    EXPECT_EQ(see(0.64f * 1280, 4, 0.9), middle);
    EXPECT_EQ(see(0.64f * 1280, 4, 0.2), "Raise your hands to start!");
    EXPECT_TRUE(framing.IsTracking());
    // The side is still watched after tracking has begun. This sample counts players from 0, the
    // other one from 1.
    EXPECT_EQ(see(50, 10, 1), "Player 0 is too close to the side");
    // Now the player is in the middle with the hands 10 inches up, which freezes the frame.
    EXPECT_EQ(see(640, 10, 1), "Setup complete! Game Viewport is frozen.");
    EXPECT_TRUE(framing.IsSet());
}
