#include "game/tracking/camera/camera_guard.h"

#include "engine/async/operators.h"
#include "engine/base/log.h"
#include "engine/input/input.h"
#include "engine/ui/canvas.h"
#include "engine/ui/pointer.h"
#include "game/platform/build_conditions.h"
#include "game/platform/delegates.h"

template struct engine::Registered<Halix::CameraGuard::CameraGuardController>;

namespace Halix::CameraGuard {

using engine::Frames, engine::Inputs, engine::Key;
namespace DetectionController = Platform::DetectionController;

constexpr float fadeDuration = 0.2f;  // seconds

// ---- The game ----

void CameraGuardActionDelegateAdapter::StopPlayingGameIfNeeded() {
    if (gameActionCoordinator_) {
        gameActionCoordinator_->MarkGamePauseRequest(PAUSE_REASON);
        if (!gameActionCoordinator_->ShouldPauseGame()) return;
    }
    gameActionDelegate_->StopPlayingGameIfNeeded();
}

void CameraGuardActionDelegateAdapter::ResumeStoppedGameIfNeeded() {
    if (gameActionCoordinator_) {
        gameActionCoordinator_->MarkGameResumeRequest(PAUSE_REASON);
        if (!gameActionCoordinator_->ShouldResumeGame()) return;
    }
    gameActionDelegate_->ResumeStoppedGameIfNeeded();
}

void CameraGuardActionDelegateAdapter::BackToInitialScreen() {
    gameActionDelegate_->BackToInitialScreen();
}
bool CameraGuardActionDelegateAdapter::IsInitialScreen() {
    return gameActionDelegate_->IsInitialScreen();
}
void CameraGuardActionDelegateAdapter::DisableAllKeyboardControl() {
    gameActionDelegate_->DisableAllKeyboardControl();
}
void CameraGuardActionDelegateAdapter::RestoreDisabledKeyboardControl() {
    gameActionDelegate_->RestoreDisabledKeyboardControl();
}

// ---- The page ----

void CameraGuardOverlayManager::OnCreate() {
    if (Instance) {
        GetNode().Destroy();
        return;
    }
    Instance = *this;
    GetNode().KeepAcrossScenes();
    lastBackAction_ = Frames().UnscaledTime();
}

void CameraGuardOverlayManager::OnUpdate() {
    if (!Inputs().WentDown(Key::Escape)) return;
    const double now = Frames().UnscaledTime();
    if (now - lastBackAction_ <= MinBackActionIntervalInMs / 1000.) return;
    lastBackAction_ = now;
    if (!cameraGuardActionDelegate_ || cameraGuardActionDelegate_->IsInitialScreen())
        Platform::DeviceActionDelegate::instance->ExitGame();
    else
        cameraGuardActionDelegate_->BackToInitialScreen();
}

void CameraGuardOverlayManager::ShowCameraGuardOverlay(
    const engine::Asset<engine::Node>& cameraGuardOverlayTemplate,
    std::shared_ptr<CameraGuardActionDelegate> cameraGuardActionDelegate, bool ignoreTimeScale) {
    cameraGuardActionDelegate_ = std::move(cameraGuardActionDelegate);
    cameraGuardOverlay_ = Instantiate(*cameraGuardOverlayTemplate, GetNode());
    cameraGuardOverlay_->Get<engine::Canvas>()->sortingOrder = MaxSortingOrder;
    auto& group = *cameraGuardOverlay_->Get<engine::CanvasGroup>();
    group.alpha = 0;
    FadeToAlpha(group, 1, fadeDuration, ignoreTimeScale).Forget();
}

engine::Task<> CameraGuardOverlayManager::DismissCameraGuardOverlay(bool ignoreTimeScale) {
    if (!cameraGuardOverlay_) co_return;
    isDismissing_ = true;
    auto& group = *cameraGuardOverlay_->Get<engine::CanvasGroup>();
    group.alpha = 1;
    co_await FadeToAlpha(group, 0, fadeDuration, ignoreTimeScale);
    cameraGuardOverlay_->Destroy();
    cameraGuardOverlay_ = nullptr;
    isDismissing_ = false;
}

engine::Task<> CameraGuardOverlayManager::FadeToAlpha(engine::Ref<engine::CanvasGroup> canvasGroup, float targetAlpha,
                                                      float duration, bool ignoreTimeScale) {
    const int fade = ++fade_;
    const float start = canvasGroup->alpha;
    for (double elapsed = 0; elapsed < duration;) {
        canvasGroup->alpha = start + float(elapsed) / duration * (targetAlpha - start);
        elapsed += ignoreTimeScale ? Frames().UnscaledDelta() : Frames().Delta();
        co_await engine::NextFrame();
        if (fade != fade_) co_return;
    }
    canvasGroup->alpha = targetAlpha;
}

// ---- The guard ----

void CameraGuardController::Fields(engine::FieldList& f) {
    FIELDS(f, cameraGuardOverlayTemplate, ignoreTimeScale);
}

void CameraGuardController::OnCreate() {
    if (Instance) {
        GetNode().Destroy();
        return;
    }
    Instance = *this;
    GetNode().KeepAcrossScenes();
    engine::ForEach(*this, engine::Distinct(mutableMuted.Values()), [this](bool muted) {
        if (muted)
            HandleMuted();
        else
            HandleUnmuted().Forget();
    }).Forget();
    if (cameraStatusProvider)
        engine::ForEach(*this, engine::Distinct(cameraStatusProvider->IsMuted().Values()), [this](bool muted) {
            mutableMuted.Set(muted);
        }).Forget();
}

void CameraGuardController::OnUpdate() {
    if (mutableMuted.Get()) {
        if (cameraGuardActionDelegate) cameraGuardActionDelegate->DisableAllKeyboardControl();
        if (engine::SelectedNode()) engine::SelectNode(nullptr);
    }
    auto isPressed = [](Key key) { return Inputs().IsHeld(key) || Inputs().WentDown(key); };  // also for a moment
    if (Platform::Env::isDebug() && Inputs().WentDown(Key::M) &&
        (isPressed(Key::LeftControl) || isPressed(Key::RightControl)))
        mutableMuted.Set(!mutableMuted.Get());
}

// Its errors don't keep the guard from its work.
static void AskGame(void (CameraGuardActionDelegate::*action)(), const char* failure) {
    const auto game = CameraGuardController::cameraGuardActionDelegate;
    if (!game) return;
    try {
        (*game.*action)();
    } catch (const std::exception& error) {
        engine::LogError(failure, error.what());
    }
}

void CameraGuardController::HandleMuted() {
    DetectionController::PauseAllDetectionForCamera();
    if (cameraGuardActionDelegate) cameraGuardActionDelegate->DisableAllKeyboardControl();
    if (CameraGuardOverlayManager::Instance) return;
    AskGame(&CameraGuardActionDelegate::StopPlayingGameIfNeeded, "Failed to invoke StopPlayingGameIfNeeded: {0}");
    GetNode()
        .GetWorld()
        ->Root()
        .AddChild("CameraGuardOverlayManager")
        .Add<CameraGuardOverlayManager>()
        .ShowCameraGuardOverlay(cameraGuardOverlayTemplate, cameraGuardActionDelegate, ignoreTimeScale);
}

engine::Task<> CameraGuardController::HandleUnmuted() {
    DetectionController::ResumeAllDetectionForCamera();
    if (cameraGuardActionDelegate) cameraGuardActionDelegate->RestoreDisabledKeyboardControl();
    engine::Ref<CameraGuardOverlayManager>& manager = CameraGuardOverlayManager::Instance;
    if (!manager || manager->IsDismissing()) co_return;
    co_await manager->DismissCameraGuardOverlay(ignoreTimeScale);
    if (mutableMuted.Get()) {  // again, while the page faded: the game has not gone on
        manager->ShowCameraGuardOverlay(cameraGuardOverlayTemplate, cameraGuardActionDelegate, ignoreTimeScale);
        co_return;
    }
    std::exchange(manager, nullptr)->GetNode().Destroy();
    AskGame(&CameraGuardActionDelegate::ResumeStoppedGameIfNeeded, "Failed to invoke ResumeStoppedGameIfNeeded: {0}");
}

}  // namespace Halix::CameraGuard
