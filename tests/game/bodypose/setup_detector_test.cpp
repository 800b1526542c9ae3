#include "game/bodypose/setup_detector.h"

#include <gtest/gtest.h>

#include "people.h"

using namespace Lumora;

namespace {

struct Setup : testing::Test {
    engine::FrameLoop frames;
    engine::Owner owner;
    SetupDetector detector;
    SetupDetection latest{};

    Setup() {
        detector.OnStart();
        detector.captureDetection.Add(owner, [this](const SetupDetection& detection) { latest = detection; });
    }
    // Somebody stands there for a while, 30 pictures a second.
    SetupIssueType Stand(double seconds, std::optional<BodyPose> pose) {
        BodyPoseDetection detection;
        detection.frameSize = {1280, 720};
        detection.transformInfo.processFrameCrop = cv::Rect(0, 0, 1280, 720);
        detection.playerPoseByPlayerIndex = {std::nullopt};
        if (pose) detection.playerPoseByPlayerIndex[0] = PlayerPose{*pose, 0, 0};
        for (double time = 0; time < seconds; time += 1 / 25.0) {
            frames.Run(1 / 25.0);
            detector.HandleBodyPoseDetection(detection);
        }
        return latest.currentIssue;
    }
};

}  // namespace

TEST_F(Setup, NamesWhatIsWrong) {
    using enum SetupIssueType;
    const std::pair<std::optional<BodyPose>, SetupIssueType> cases[]{
        {people::Standing(640, 300, 10), None},        {std::nullopt, NoPose},
        {people::Standing(640, 90, 10), ChestTooHigh}, {people::Standing(640, 560, 10), ChestTooLow},
        {people::Standing(90, 300, 10), ChestTooLeft}, {people::Standing(1190, 300, 10), ChestTooRight},
        {people::Standing(640, 300, 7), TooFar},       {people::Standing(640, 300, 20), TooClose},
    };
    for (auto& [pose, issue] : cases) EXPECT_EQ(Stand(2, pose), issue) << SetupDetector::TextForIssueType(issue);

    detector.Initialize(std::vector{NotAtCenter, TooFarInProcessFrame});
    EXPECT_EQ(Stand(2, people::Standing(640, 300, 20)), None);  // nobody asks for it
    EXPECT_EQ(Stand(2, people::Standing(640, 300, 7)), TooFarInProcessFrame);
    detector.chestXToCenterMaxInches = 20;
    EXPECT_EQ(Stand(2, people::Standing(300, 300, 10)), NotAtCenter);
    EXPECT_THROW(SetupDetector::TextForIssueType(SetupIssueType(11)), std::out_of_range);
}

TEST_F(Setup, DoesNotFlickerOnALimit) {
    const BodyPose onTheLimit = people::Standing(640, 300, 8);  // 90 inches in the picture's height
    EXPECT_EQ(Stand(0.9, onTheLimit), SetupIssueType::None);
    EXPECT_FALSE(latest.hasEnoughData);
    EXPECT_EQ(Stand(1, onTheLimit), SetupIssueType::None);
    EXPECT_TRUE(latest.hasEnoughData);
    EXPECT_EQ(Stand(1, people::Standing(640, 300, 7)), SetupIssueType::TooFar);
    EXPECT_EQ(Stand(3, onTheLimit), SetupIssueType::TooFar);
    EXPECT_EQ(Stand(0.3, people::Standing(640, 300, 10)), SetupIssueType::TooFar);
    EXPECT_EQ(Stand(0.3, people::Standing(640, 300, 10)), SetupIssueType::None);
}
