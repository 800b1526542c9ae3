// Covers the game while the camera is muted: nobody is tracked, no key counts, and a song in progress waits.
#pragma once
#include "engine/async/stream.h"
#include "engine/objects/scene.h"

namespace engine {
class CanvasGroup;
}
namespace Halix::Platform {
class GameActionCoordinator;
class GameActionDelegate;
}  // namespace Halix::Platform

namespace Halix::CameraGuard {

// A device that knows whether its camera is muted.
class CameraStatusProvider {
public:
    virtual ~CameraStatusProvider() = default;
    virtual const engine::Property<bool>& IsMuted() const = 0;
};

// What the game is asked to do.
class CameraGuardActionDelegate {
public:
    virtual ~CameraGuardActionDelegate() = default;
    virtual void StopPlayingGameIfNeeded() = 0;
    virtual void ResumeStoppedGameIfNeeded() = 0;
    virtual void BackToInitialScreen() = 0;
    virtual bool IsInitialScreen() = 0;
    virtual void DisableAllKeyboardControl() = 0;
    virtual void RestoreDisabledKeyboardControl() = 0;
};

// Passes it all on to the game. Others may want the game paused too: then a coordinator decides.
class CameraGuardActionDelegateAdapter final : public CameraGuardActionDelegate {
public:
    static constexpr const char* PAUSE_REASON = "camera";

    CameraGuardActionDelegateAdapter(std::shared_ptr<Platform::GameActionDelegate> gameActionDelegate,
                                     std::shared_ptr<Platform::GameActionCoordinator> gameActionCoordinator)
        : gameActionDelegate_(std::move(gameActionDelegate)),
          gameActionCoordinator_(std::move(gameActionCoordinator)) {}

    void StopPlayingGameIfNeeded() override;
    void ResumeStoppedGameIfNeeded() override;
    void BackToInitialScreen() override;
    bool IsInitialScreen() override;
    void DisableAllKeyboardControl() override;
    void RestoreDisabledKeyboardControl() override;

private:
    std::shared_ptr<Platform::GameActionDelegate> gameActionDelegate_;
    std::shared_ptr<Platform::GameActionCoordinator> gameActionCoordinator_;  // may be absent
};

// The page that covers everything, and its back key.
class CameraGuardOverlayManager final : public engine::Component {
public:
    static inline engine::Ref<CameraGuardOverlayManager> Instance;
    static constexpr int MinBackActionIntervalInMs = 2000, MaxSortingOrder = 32767;

    void OnCreate() override;
    void OnUpdate() override;

    void ShowCameraGuardOverlay(const engine::Asset<engine::Node>& cameraGuardOverlayTemplate,
                                std::shared_ptr<CameraGuardActionDelegate> cameraGuardActionDelegate,
                                bool ignoreTimeScale);
    engine::Task<> DismissCameraGuardOverlay(bool ignoreTimeScale);  // ends when the page is gone
    bool IsDismissing() const { return isDismissing_; }

private:
    engine::Task<> FadeToAlpha(engine::Ref<engine::CanvasGroup> canvasGroup, float targetAlpha, float fadeDuration,
                               bool ignoreTimeScale);

    engine::Ref<engine::Node> cameraGuardOverlay_;
    std::shared_ptr<CameraGuardActionDelegate> cameraGuardActionDelegate_;
    double lastBackAction_ = 0;  // real seconds
    int fade_ = 0;               // number of the newest one: it alone counts
    bool isDismissing_ = false;
};

// Comes before the first detection manager: it begins by letting detection run.
class CameraGuardController final : public engine::Component {
public:
    static inline engine::Ref<CameraGuardController> Instance;
    static inline std::shared_ptr<CameraStatusProvider> cameraStatusProvider;  // read when the guard is created
    static inline std::shared_ptr<CameraGuardActionDelegate> cameraGuardActionDelegate;

    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;

    engine::Asset<engine::Node> cameraGuardOverlayTemplate;  // with a canvas and a canvas group on its top node
    bool ignoreTimeScale = false;                            // fades take real time
    engine::Property<bool> mutableMuted;                     // of the device and its debug setter
    const engine::Property<bool>& IsMuted() const { return mutableMuted; }

private:
    void HandleMuted();
    engine::Task<> HandleUnmuted();
};

}  // namespace Halix::CameraGuard
