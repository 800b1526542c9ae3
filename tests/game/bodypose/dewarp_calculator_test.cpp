#include "game/bodypose/dewarp_calculator.h"

#include <gtest/gtest.h>

#include "engine/base/clock.h"
#include "people.h"

using namespace Lumora;

namespace {

struct Tilt : testing::Test {
    engine::ManualClock clock;
    DewarpCalculator calculator;
    std::optional<DewarpInfo> estimate;
    bool needsRecovery = false;

    void See(std::vector<std::optional<BodyPose>> poses, int times = 3) {
        auto detection = std::make_shared<BodyPoseDetection>();
        auto& info = detection->transformInfo;
        info.rawFrameSize = info.displayFrameSize = cv::Size2d(1280, 720);
        info.displayFrameCrop = cv::Rect(0, 0, 1280, 720);
        info.displayFrameFlipH = info.displayFrameFlipV = true;
        for (auto& pose : poses)
            detection->playerPoseByPlayerIndex.push_back(pose ? std::optional(PlayerPose{*pose, 0, 0}) : std::nullopt);
        for (int i = 0; i < times; ++i) {
            clock.steadySeconds += 0.03;
            calculator.HandleCvDetection(detection);
        }
    }
    float NewTilt(AutoTiltPriority priority = AutoTiltPriority::HalfBody) {
        calculator.EstimateDewarpInfo(priority, {-6, 0, 90}, estimate, needsRecovery);
        return estimate ? estimate->tilt : 1000;
    }
};

}  // namespace

TEST_F(Tilt, KeepsEverybodyInThePicture) {
    calculator.SetNumOfPlayers(1);
    const BodyPose fits = people::Standing(640, 300, 5);
    See({fits}, 2);
    EXPECT_EQ(NewTilt(), 1000);  // too few to say anything
    See({fits}, 1);
    EXPECT_EQ(NewTilt(), -6);
    EXPECT_FALSE(needsRecovery);

    See({people::Standing(640, 50, 5)}, 30);  // the head is above the picture
    const float up = NewTilt();
    EXPECT_NE(up, -6);
    EXPECT_TRUE(needsRecovery);
    See({people::Standing(640, 650, 5)}, 30);
    const float down = NewTilt();
    EXPECT_LT((up + 6) * (down + 6), 0);  // the other way

    calculator.SetNumOfPlayers(2);
    See({fits, std::nullopt}, 30);
    EXPECT_EQ(NewTilt(), -6);  // who was never there changes nothing, but is missed
    EXPECT_TRUE(needsRecovery);
}

TEST_F(Tilt, HiddenFeetAreWhereABodyHasThem) {
    calculator.SetNumOfPlayers(1);
    BodyPose pose = people::Standing(640, 300, 8);
    for (int node : {BodyPose::LeftAnkle, BodyPose::RightAnkle}) pose.nodes[size_t(node)].isDetected = false;
    See({pose}, 5);
    EXPECT_EQ(NewTilt(AutoTiltPriority::FullBody), -6);  // 300 + 48 x 8 = 684
    EXPECT_FALSE(needsRecovery);
    See({people::Standing(640, 300, 9)}, 30);
    EXPECT_NE(NewTilt(AutoTiltPriority::FullBody), -6);
}
