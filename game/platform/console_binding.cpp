#include "game/platform/console_binding.h"

#include "engine/base/log.h"
#include "engine/input/input.h"
#include "engine/program/application.h"
#include "engine/program/window.h"
#include "game/platform/build_conditions.h"
#include "game/platform/console_services.h"

namespace Halix::AppSupport {

using namespace Platform;

bool HalixBinding::IsTargetPlatform() {
    return !Env::isEditor() && Env::isAndroid() && !Env::isBrevantBuild();
}
bool HalixBinding::ShouldEnableDebug() {
    return Env::isEditor() && !Env::isBrevantBuild();
}

void HalixBinding::OnRuntimeMethodLoad(engine::World& world) {
    if (IsTargetPlatform() || ShouldEnableDebug()) {
        DeviceActionDelegate::instance = std::make_shared<HalixDeviceActionDelegate>();
        HalixStateManager::halixStateActionDelegate =
            std::make_shared<HalixStateActionDelegateAdapter>(GameActionDelegate::instance, nullptr);
        world.Root().AddChild("HalixStateManager").Add<HalixStateManager>();
    }
    const bool hasLauncher = IsTargetPlatform();
    GameService::Instance().RegisterProvider(hasLauncher ? std::make_shared<HalixGameServiceProvider>() : nullptr);
    GameAnalytics::Instance().RegisterProvider(hasLauncher ? std::make_shared<HalixGameAnalyticsServiceProvider>()
                                                           : nullptr);
}

// ---- what the app's state means for the game

HalixStateActionDelegateAdapter::HalixStateActionDelegateAdapter(
    std::shared_ptr<GameActionDelegate> gameActionDelegate,
    std::shared_ptr<GameActionCoordinator> gameActionCoordinator)
    : gameActionDelegate_(std::move(gameActionDelegate)), gameActionCoordinator_(std::move(gameActionCoordinator)) {
    if (!gameActionDelegate_) engine::LogWarning("GameActionDelegate is not provided.");
}
void HalixStateActionDelegateAdapter::StopPlayingGameIfNeeded() {
    if (gameActionCoordinator_) {
        gameActionCoordinator_->MarkGamePauseRequest(PAUSE_REASON);
        if (!gameActionCoordinator_->ShouldPauseGame()) return;
    }
    if (gameActionDelegate_) gameActionDelegate_->StopPlayingGameIfNeeded();
}
void HalixStateActionDelegateAdapter::ResumeStoppedGameIfNeeded() {
    if (gameActionCoordinator_) {
        gameActionCoordinator_->MarkGameResumeRequest(PAUSE_REASON);
        if (!gameActionCoordinator_->ShouldResumeGame()) return;
    }
    if (gameActionDelegate_) gameActionDelegate_->ResumeStoppedGameIfNeeded();
}
std::string HalixStateActionDelegateAdapter::GetActiveScreenName() {
    return gameActionDelegate_ ? gameActionDelegate_->GetActiveScreenName() : "";
}

void HalixDeviceActionDelegate::ExitGame() {
    if (engine::Window* window = engine::MainWindow()) window->Minimize();
}

// ---- the app's state

void HalixStateManager::OnCreate() {
    if (instance) return GetNode().Destroy();
    instance = *this;
    GetNode().KeepAcrossScenes();
    // Nothing else runs while the window is minimised, so all of a pause happens within these.
    engine::App().paused.Add(*this, [this] { HandleApplicationPause(true); });
    engine::App().resumed.Add(*this, [this] { HandleApplicationPause(false); });
    engine::App().quitting.Add(*this, [] {
        if (HalixBinding::IsTargetPlatform()) GameAnalytics::Instance().SendAppSessionEvent(AppSessionEvent::APP_STOP);
    });
}
void HalixStateManager::OnStart() {
    if (!HalixBinding::IsTargetPlatform()) return;
    started_ = true;
    GameAnalytics::Instance().SendAppSessionEvent(AppSessionEvent::APP_START);
}

void HalixStateManager::OnUpdate() {
    if (CheckDebugPauseButton()) HandlePause(!paused_);
}
bool HalixStateManager::CheckDebugPauseButton() {
    using engine::Key;
    auto& inputs = engine::Inputs();
    return HalixBinding::ShouldEnableDebug() && inputs.WentDown(Key::P) &&
           (inputs.IsHeld(Key::LeftAlt) || inputs.IsHeld(Key::RightAlt)) &&
           (inputs.IsHeld(Key::LeftControl) || inputs.IsHeld(Key::RightControl));
}

void HalixStateManager::HandlePause(bool pauseStatus) {
    paused_ = pauseStatus;
    pauseStatus ? DetectionController::PauseAllDetectionForAppState()
                : DetectionController::ResumeAllDetectionForAppState();
    if (!halixStateActionDelegate) return;
    pauseStatus ? halixStateActionDelegate->StopPlayingGameIfNeeded()
                : halixStateActionDelegate->ResumeStoppedGameIfNeeded();
}
void HalixStateManager::HandleApplicationPause(bool pauseStatus) {
    if (!HalixBinding::IsTargetPlatform() || !started_) return;
    HandlePause(pauseStatus);
    GameAnalytics::Instance().SendAppSessionEvent(pauseStatus ? AppSessionEvent::APP_PAUSE
                                                              : AppSessionEvent::APP_RESUME);
}

}  // namespace Halix::AppSupport
