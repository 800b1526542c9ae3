// The device around the game asks where the player is, and leads back to the first page.
#include "game/flow/game_action_delegate.h"

#include <gtest/gtest.h>

#include "game/content/config/game_configs_manager.h"
#include "game/flow/flow_coordinator.h"
#include "game/flow/main_coordinator.h"
#include "game/shell/scene_transition_data_passer.h"
#include "game/tracking/camera/camera_guard.h"
#include "tests/game/shell/view_stack.h"

using namespace Durazi;
using Delegate = QuinceIntegrationManager::GameActionDelegate;

namespace {

struct Page final : View {
    ViewIdentifier identifier = ViewIdentifier::MusicSelection;
    int backs = 0;
    ViewIdentifier Identifier() const override { return identifier; }
    ControlConfig Controls() const override { return ControlConfig::None; }
    engine::Task<> Present(bool) override { co_return; }
    engine::Task<> Dismiss(bool) override { co_return; }
    void OnBackButton() override { ++backs; }
};
struct Pages final : AbstractFlowCoordinator {};

struct Device : ViewStack {
    Device() { Delegate::InitializeBeforeSceneLoad(); }
    ~Device() override {
        Halix::Platform::GameActionDelegate::instance = nullptr;
        Halix::CameraGuard::CameraGuardController::cameraGuardActionDelegate = nullptr;
    }
    Halix::Platform::GameActionDelegate& Game() { return *Halix::Platform::GameActionDelegate::instance; }
};

}  // namespace

TEST_F(Device, KnowsThePageOnTop) {
    engine::Node& menus = world.Root().AddChild("menus");
    menus.SetActive(false);  // nothing starts by itself
    auto& root = menus.Add<MainCoordinator>();
    MainCoordinator::ActiveInstance = root;
    EXPECT_TRUE(Game().IsInitialScreen());
    EXPECT_EQ(Game().GetActiveScreenName(), "welcome-screen");

    auto& flow = menus.Add<Pages>();
    root.ActiveCoordinator = flow;
    flow.Present(*manager, {}, false).Forget();
    EXPECT_TRUE(Game().IsInitialScreen());
    EXPECT_EQ(Game().GetActiveScreenName(), "empty");

    auto& page = world.Root().AddChild("page").Add<Page>();
    manager->PushView(page).Forget();
    Run(1);
    EXPECT_EQ(Game().GetActiveScreenName(), "music-selection");
    page.identifier = ViewIdentifier::Leaderboard;
    EXPECT_EQ(Game().GetActiveScreenName(), "unknown-screen");
    EXPECT_FALSE(Game().IsInitialScreen());
    Game().BackToInitialScreen();
    EXPECT_EQ(page.backs, 1);
    page.identifier = ViewIdentifier::WelcomeScreen;
    EXPECT_TRUE(Game().IsInitialScreen());
    MainCoordinator::ActiveInstance = nullptr;
}

TEST_F(Device, LeadsFromASongToTheMenus) {
    world.Load(library.Load<engine::Node>("samples/kit")).Forget();
    Run(0.1);
    GameConfigsManager::Instance()->mainSceneName = "first";
    SceneTransitionDataPasser::Instance()->lastType = SceneTransitionType::MainToGame;
    EXPECT_FALSE(Game().IsInitialScreen());
    EXPECT_EQ(Game().GetActiveScreenName(), "samples/kit");
    Game().BackToInitialScreen();
    Game().BackToInitialScreen();  // is on its way already
    Run(0.1);
    EXPECT_EQ(Game().GetActiveScreenName(), "first");
    EXPECT_EQ(SceneTransitionDataPasser::Instance()->lastType, SceneTransitionType::None);
}

TEST_F(Device, StopsTheGameWhileTheCameraIsMuted) {
    const auto& host = *QuinceIntegrationManager::Instance();
    const auto goesOn = [&] {
        return QuinceIntegrationManager::Instance()->WaitForResumeIfNeeded(engine::EndOf(world));
    };
    EXPECT_TRUE(goesOn().IsDone());
    Game().StopPlayingGameIfNeeded();
    EXPECT_TRUE(host.PreferGameStopped().Get());
    QuinceIntegrationManager::SetIsCameraMutedForDebug(true);
    Run(0.1);
    EXPECT_TRUE(QuinceIntegrationManager::IsKeyboardControlDisabled());
    const auto waiting = goesOn();
    Game().ResumeStoppedGameIfNeeded();
    EXPECT_TRUE(host.PreferGameStopped().Get() && !waiting.IsDone());
    QuinceIntegrationManager::SetIsCameraMutedForDebug(false);
    Run(1);
    EXPECT_FALSE(host.PreferGameStopped().Get() || QuinceIntegrationManager::IsKeyboardControlDisabled());
    EXPECT_TRUE(waiting.IsDone());
}
