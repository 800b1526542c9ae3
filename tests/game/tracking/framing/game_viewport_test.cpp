/*
 * Feeds made-up detections to the controller that picks the part of the camera picture to show,
 * and checks its complaints about where players stand as well as the rectangle it settles on. The
 * fixture owns a world with a detection manager; each simulated frame advances the clocks, raises
 * a detection on the manager and then updates the controller. Start has to come before See, and
 * Estimate ends the tracking to read a freshly computed rectangle.
 */
#include "game/tracking/framing/game_viewport.h"

#include <gtest/gtest.h>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "game/tracking/detection_manager.h"

using namespace Lumora;
using Violation = GameViewportController::RequirementViolation;
using Violations = GameViewportController::Violations;

namespace {

// One detected player; an empty optional in its place stands for a player who was not found.
struct Player {
    engine::vec2 chest;  // pixels of the raw frame
    double framePerInch;
};

// Plays the three roles the controller asks for in a single object. The index is not checked, so
// `players` needs an entry, if only an empty one, for each index that is asked for.
struct Seen : IGameViewportInput, IHasCentersForGameViewport, IHasDepthsForGameViewport {
    std::vector<std::optional<Player>> players;
    ProcessFrame::TransformInfo info;

    std::shared_ptr<IGameViewportInput> GetObjectTransformedForGameViewport() const override {
        // The copy keeps the same coordinates, so the numbers in the tests are already pixels of
        // the raw frame.
        return std::make_shared<Seen>(*this);
    }
    const ProcessFrame::TransformInfo& GetProcessFrameTransformInfo() const override { return info; }
    std::optional<engine::vec2> GetCenter(int index) const override {
        return players[size_t(index)] ? std::optional(players[size_t(index)]->chest) : std::nullopt;
    }
    std::optional<double> GetFramePerInch(int index, bool) const override {
        return players[size_t(index)] ? std::optional(players[size_t(index)]->framePerInch) : std::nullopt;
    }
};

struct GameViewport : testing::Test {
    engine::LogCapture log;
    engine::ManualClock clock;
    engine::FrameLoop loop;
    // Declared after the loop it refers to, so it is destroyed before it.
    engine::World world{loop};
    engine::Ref<CvDetectionManager> manager;
    GameViewportController& framing = CvDetectionManager::GetGameViewportController();
    Violations told;

    GameViewport() {
        engine::Node& node = world.Root().AddChild("tracking");
        // The node stays inactive while the manager is added and configured; Start activates it,
        // once the number of players is known.
        node.SetActive(false);
        manager = node.Add<CvDetectionManager>();
        manager->autoStart = false;
        manager->frameProviderType = CvDetectionManager::FrameProviderType::VideoClip;
        // `told` keeps just the latest notification, so a test has to look at it before the next
        // See changes it.
        framing.requirementViolationNotification.Add(*manager,
                                                     [this](const Violations& violations) { told = violations; });
    }
    void Start(int players) {
        manager->numOfPlayers = players;
        manager->GetNode().SetActive(true);
        // Runs a frame without letting time pass, so that the activated manager is in place before
        // tracking is asked for.
        loop.Run(0);
        framing.InitiateTracking();
    }
    // Half a second with 30 detections in each, and the frame following.
    void See(std::vector<std::optional<Player>> players, double seconds = 0.6) {
        auto seen = std::make_shared<Seen>();
        seen->players = std::move(players);
        seen->info.rawFrameSize = cv::Size2d(1280, 720);
        // The crop covers the whole raw frame, so no offset or scale comes between the two.
        seen->info.defaultProcessFrameCrop = cv::Rect(0, 0, 1280, 720);
        for (double passed = 0; passed < seconds; passed += 1. / 30) {
            // The manual clock and the frame loop are separate sources of time and have to advance
            // by the same step.
            clock.steadySeconds += 1. / 30;
            loop.Run(1. / 30);
            manager->captureGameViewportInput.Raise(seen);
            // The update follows the detection, so it works on this frame's players. Once tracking
            // has stopped, detections still arrive but the viewport is left alone.
            if (framing.IsTracking()) framing.Update(1280, 720);
        }
    }
    cv::Rect Estimate() {
        framing.StopTracking();
        framing.Recompute();
        // Recompute must have produced a viewport by now, since the optional is read unchecked.
        return *framing.viewport;
    }
};

}  // namespace

TEST_F(GameViewport, TwoPlayersWhoStandBadly) {
    framing.ConfigureForHalfBody();
    Start(2);
    See({Player{{900, 300}, 0.012}, Player{{400, 340}, 0.008}});
    using enum GameViewportController::RequirementViolation;
    EXPECT_EQ(told, (Violations{{HorizontalSpaceToTheNextPlayerTooLarge, RelativeSizeTooLarge},
                                {HorizontalSpaceToThePreviousPlayerTooLarge, RelativeSizeTooSmall}}));

    See({Player{{900, 300}, 0.012}, {}});
    // Size and distance are compared between players, so with the second one gone the first has
    // nothing left to complain about.
    EXPECT_EQ(told, (Violations{{}, {NotObserved}}));
    // Both have to be seen again before the estimate, which is to frame the two of them.
    See({Player{{900, 300}, 0.012}, Player{{400, 340}, 0.008}});
    EXPECT_EQ(Estimate(), cv::Rect(261, 79, 845, 475));
}

TEST_F(GameViewport, ChecksWhereEachPlayerStands) {
    using enum GameViewportController::RequirementViolation;
    framing.ConfigureForFullBody();
    framing.maxFpi = 0.02f;
    framing.maxSpaceFromExpectedPlayerPositionX = 20;
    Start(1);
    // For these checks y counts upward: 100 lacks room at the bottom, 700 at the top. In the last
    // row an inch takes 2.1 times the pixels of the first, so the body no longer fits below and
    // also passes maxFpi.
    const struct {
        Player player;
        std::vector<Violation> violations;
    } cases[] = {{{{640, 360}, 0.01}, {}},
                 {{{640, 100}, 0.01}, {BottomSpacing}},
                 {{{640, 700}, 0.01}, {TopSpacing}},
                 {{{100, 360}, 0.01}, {HorizontalSpacing, TooFarFromExpectedPosition}},
                 {{{640, 360}, 0.002}, {TooFarAway}},
                 {{{640, 360}, 0.021}, {BottomSpacing, TooClose}}};
    for (auto& [player, violations] : cases) {
        See({player});
        // The first row expects a list without entries, which is what `told` starts with.
        // `Violations{{}}` further down is different: one player with an empty list.
        EXPECT_EQ(told, violations.empty() ? Violations() : Violations{violations});
        EXPECT_EQ(framing.HasViolations(), !violations.empty());
    }
    See({std::nullopt});
    EXPECT_EQ(told, Violations{{NotObserved}});
    framing.reportNotObservedViolation = false;
    See({std::nullopt});
    EXPECT_EQ(told, Violations{{}});
    EXPECT_FALSE(framing.HasViolations());
}

TEST_F(GameViewport, FollowsLargeStepsOnly) {
    framing.ConfigureForHalfBody();
    Start(1);
    const cv::Rect framed(307, 187, 665, 374);
    // Six seconds let the estimate settle, so that the comparison is exact.
    See({Player{{640, 360}, 0.01}}, 6);
    EXPECT_EQ(framing.viewport, framed);
    See({Player{{700, 360}, 0.01}}, 6);
    EXPECT_EQ(framing.viewport, framed);
    // The step counts from the framing on show, 720 - 640 = 80, not from the player's last place
    // at 700; 60 was too little.
    See({Player{{720, 360}, 0.01}}, 6);
    EXPECT_EQ(framing.viewport, framed + cv::Point(80, 0));

    framing.Clear();  // somebody has moved the picture
    See({Player{{500, 360}, 0.01}}, 6);
    EXPECT_EQ(framing.viewport, framed - cv::Point(140, 0));

    framing.trackHorizontally = false;
    See({Player{{300, 360}, 0.01}});
    const cv::Rect middle = Estimate();
    // The rectangle may not move sideways now. To hold a player at 300 it has to reach at least
    // 340 pixels to either side of 640, so it grows instead. The tolerance of 1 covers the halving
    // of an odd width.
    EXPECT_NEAR(middle.x + middle.width / 2, 640, 1);
    EXPECT_GT(middle.width, 1000);
    EXPECT_TRUE(framing.IsSet());
}

TEST_F(GameViewport, WithoutRoomToLeaveItShowsEverything) {
    framing.InitiateTracking();  // there is no manager yet
    EXPECT_FALSE(framing.IsTracking());
    // Set before Start, because the controller takes the manager's settings over when tracking
    // begins.
    manager->gameViewportConfig.minSpaceAboveCenter = 1;
    Start(1);
    EXPECT_TRUE(framing.IsTracking());
    EXPECT_EQ(framing.minSpaceAboveCenter, 1);
    EXPECT_EQ(framing.viewport, cv::Rect(0, 0, 1280, 720));
    See({Player{{640, 360}, 0.01}});
    EXPECT_EQ(Estimate(), cv::Rect(0, 0, 1280, 720));
    framing.ResetViewport();
    framing.maxHeight = 360;
    framing.InitiateTracking();
    // 360 rows at 16:9 are 640 columns, centred: (1280 - 640) / 2 = 320 and (720 - 360) / 2 = 180.
    EXPECT_EQ(framing.viewport, cv::Rect(320, 180, 640, 360));
}
