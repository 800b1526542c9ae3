#include "game/tracking/camera/camera_guard.h"

#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/input/input.h"
#include "engine/ui/canvas.h"
#include "game/core/edition.h"
#include "game/platform/delegates.h"

using namespace Halix;
using namespace Halix::CameraGuard;

namespace {

struct Detection : Platform::DetectionDelegate {
    int pauses = 0, resumes = 0;
    void PauseAllDetection() override {}
    void ResumeAllDetection() override {}
    void PauseAllDetectionForAppState() override {}
    void ResumeAllDetectionForAppState() override {}
    void PauseAllDetectionForCamera() override { ++pauses; }
    void ResumeAllDetectionForCamera() override { ++resumes; }
};

struct Game : CameraGuardActionDelegate {
    int stops = 0, resumes = 0, backs = 0;
    bool hasKeyboard = true;
    void StopPlayingGameIfNeeded() override { ++stops; }
    void ResumeStoppedGameIfNeeded() override {
        ++resumes;
        throw std::runtime_error("no game");
    }
    void BackToInitialScreen() override { ++backs; }
    bool IsInitialScreen() override { return false; }
    void DisableAllKeyboardControl() override { hasKeyboard = false; }
    void RestoreDisabledKeyboardControl() override { hasKeyboard = true; }
};

struct CameraGuardTest : testing::Test {
    engine::LogCapture log;
    engine::FrameLoop loop;
    engine::World world{loop};
    std::shared_ptr<Detection> detection = std::make_shared<Detection>();
    std::shared_ptr<Game> game = std::make_shared<Game>();
    engine::Ref<CameraGuardController> guard;

    CameraGuardTest() {
        Platform::DetectionController::Register(detection);
        CameraGuardController::cameraGuardActionDelegate = game;
        auto page = std::make_shared<engine::Node>("page");
        page->Add<engine::Canvas>();
        page->Add<engine::CanvasGroup>();
        guard = world.Root().AddChild("guard").Add<CameraGuardController>();
        guard->cameraGuardOverlayTemplate = page;
        guard->ignoreTimeScale = true;
        loop.timeScale = 0;
    }
    ~CameraGuardTest() override {
        Platform::DetectionController::Register(nullptr);
        CameraGuardController::cameraGuardActionDelegate = nullptr;
    }
    void Run(double seconds) {
        for (double end = loop.UnscaledTime() + seconds; !engine::FrameLoop::Reached(loop.UnscaledTime(), end);)
            loop.Run(0.02);
    }
    float Alpha() {  // -1: there is no page
        auto groups = world.Root().GetInTree<engine::CanvasGroup>();
        EXPECT_LE(groups.size(), 1u);
        return groups.empty() ? -1 : groups[0]->alpha;
    }
    void Press(engine::Key key) {
        engine::Inputs().Press(key);
        engine::Inputs().Release(key);
        loop.Run(0.02);
    }
};

}  // namespace

TEST_F(CameraGuardTest, CoversTheGameWhileMuted) {
    Run(0.1);
    EXPECT_EQ(detection->resumes, 1);
    EXPECT_EQ(game->resumes, 0);

    guard->mutableMuted.Set(true);
    guard->mutableMuted.Set(true);
    Run(0.1);
    EXPECT_NEAR(Alpha(), 0.5, 0.11);
    EXPECT_EQ(detection->pauses, 1);
    EXPECT_FALSE(game->hasKeyboard);
    EXPECT_EQ(game->stops, 1);
    Run(0.12);
    EXPECT_EQ(Alpha(), 1);
    EXPECT_EQ(world.Root().GetInTree<engine::Canvas>()[0]->sortingOrder, 32767);

    guard->mutableMuted.Set(false);
    Run(0.1);
    EXPECT_NEAR(Alpha(), 0.5, 0.11);
    EXPECT_EQ(detection->resumes, 2);
    EXPECT_TRUE(game->hasKeyboard);
    Run(0.14);
    EXPECT_EQ(Alpha(), -1);
    EXPECT_EQ(game->resumes, 1);
    EXPECT_EQ(log.Texts().back(), "Failed to invoke ResumeStoppedGameIfNeeded: no game");
}

TEST_F(CameraGuardTest, StaysWhenMutedAgainWhileThePageFades) {
    guard->mutableMuted.Set(true);
    Run(0.5);
    guard->mutableMuted.Set(false);
    Run(0.1);
    guard->mutableMuted.Set(true);
    Run(1);
    EXPECT_EQ(Alpha(), 1);
    EXPECT_EQ(detection->pauses, 2);
    EXPECT_EQ(game->stops, 1);
    EXPECT_EQ(game->resumes, 0);
    guard->mutableMuted.Set(false);
    Run(0.5);
    EXPECT_EQ(Alpha(), -1);
    EXPECT_EQ(game->resumes, 1);
}

TEST_F(CameraGuardTest, TheBackKeyActsSeldom) {
    guard->mutableMuted.Set(true);
    for (auto [seconds, backs] : {std::pair(1., 0), {1.1, 1}, {1., 1}, {1.1, 2}}) {
        Run(seconds);
        Press(engine::Key::Escape);
        EXPECT_EQ(game->backs, backs);
    }
}

TEST_F(CameraGuardTest, DevelopersMuteByKeys) {
    for (auto edition : {Durazi::Edition::Desktop, Durazi::Edition::Development}) {
        Durazi::SetEdition(edition);
        engine::Inputs().Press(engine::Key::RightControl);
        Press(engine::Key::M);
        EXPECT_EQ(guard->IsMuted().Get(), edition == Durazi::Edition::Development);
    }
    Durazi::SetEdition(Durazi::Edition::Desktop);
}

TEST_F(CameraGuardTest, OthersMayKeepTheGamePaused) {
    struct GameActions : Platform::GameActionDelegate {
        int stops = 0, resumes = 0;
        void StopPlayingGameIfNeeded() override { ++stops; }
        void ResumeStoppedGameIfNeeded() override { ++resumes; }
        void BackToInitialScreen() override {}
        bool IsInitialScreen() override { return true; }
        void DisableAllKeyboardControl() override {}
        void RestoreDisabledKeyboardControl() override {}
        std::string GetActiveScreenName() override { return ""; }
    };
    struct Coordinator : Platform::GameActionCoordinator {
        std::set<std::string> reasons;
        void MarkGamePauseRequest(const std::string& reason) override { reasons.insert(reason); }
        void MarkGameResumeRequest(const std::string& reason) override { reasons.erase(reason); }
        bool ShouldPauseGame() override { return reasons.size() == 1; }
        bool ShouldResumeGame() override { return reasons.empty(); }
    };
    auto actions = std::make_shared<GameActions>();
    auto coordinator = std::make_shared<Coordinator>();
    CameraGuardActionDelegateAdapter adapter(actions, coordinator);
    adapter.StopPlayingGameIfNeeded();
    EXPECT_EQ(actions->stops, 1);
    coordinator->reasons.insert("menu");
    adapter.ResumeStoppedGameIfNeeded();
    adapter.StopPlayingGameIfNeeded();
    EXPECT_EQ(actions->stops, 1);
    EXPECT_EQ(actions->resumes, 0);
    coordinator->reasons = {"camera"};
    adapter.ResumeStoppedGameIfNeeded();
    EXPECT_EQ(actions->resumes, 1);
}
