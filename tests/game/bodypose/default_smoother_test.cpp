#include "game/bodypose/default_smoother.h"

#include <gtest/gtest.h>

#include "people.h"

using namespace Lumora;

namespace {

struct Provider : engine::Component, IBodyPoseDetectionProvider {};

struct Smoother : testing::Test {
    engine::FrameLoop frames;
    engine::World world{frames};
    Provider& provider = world.Root().Add<Provider>();
    BodyPoseDefaultSmoother& smoother = world.Root().Add<BodyPoseDefaultSmoother>();
    engine::Owner owner;
    std::vector<BodyPoseDetectionPointer> told;

    void Start() {
        smoother.upstream = provider;
        smoother.captureAspectNormalizedDetection.Add(
            owner, [this](const BodyPoseDetectionResult& result) { told.push_back(result.processed); });
        frames.Run(1 / 60.0);
    }
    BodyPoseDetectionPointer Send(float x) {
        auto detection = std::make_shared<BodyPoseDetection>();
        detection->playerPoseByPlayerIndex = {std::nullopt, PlayerPose{people::Standing(x, 0.5f, 0.01f), 0, 1}};
        provider.captureAspectNormalizedDetection.Raise({detection, detection});
        return detection;
    }
    float X(int player = 1) const { return told.back()->GetPlayerPose(player)->bodyPose.GetNode(BodyPose::Chest).x; }
};

}  // namespace

TEST_F(Smoother, ConvergesOnTheLatestPosesBetweenPictures) {
    Start();
    EXPECT_TRUE(told.empty());
    Send(0.5f);
    frames.Run(1 / 60.0);
    EXPECT_EQ(X(), 0.5f);
    const auto sent = Send(0.6f);
    float last = 0.5f;
    for (int i = 0; i < 4; ++i) {
        frames.Run(1 / 60.0);
        EXPECT_GT(X(), last);
        EXPECT_LT(X(), 0.6f);
        last = X();
    }
    EXPECT_EQ(told.size(), 5u);
    EXPECT_EQ(sent->GetPlayerPose(1)->bodyPose.GetNode(BodyPose::Chest).x, 0.6f);  // others see it unchanged
}

TEST_F(Smoother, PassesPosesOnWhenItIsOff) {
    smoother.updateMode = BodyPoseDefaultSmoother::UpdateMode::UpstreamFrequency;
    smoother.enable = false;
    Start();
    const auto sent = Send(0.5f);
    EXPECT_EQ(told, std::vector{sent});
    frames.Run(1 / 60.0);
    EXPECT_EQ(told.size(), 1u);
}
