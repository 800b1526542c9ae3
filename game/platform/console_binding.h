// Ties the game to the device that it runs on: a console's launcher gets its services and hears when the app starts,
// pauses, goes on and stops. On other devices nobody waits for any of that.
#pragma once
#include "engine/objects/scene.h"
#include "game/platform/delegates.h"

namespace Halix::AppSupport {

struct HalixBinding {
    static bool IsTargetPlatform();   // a console
    static bool ShouldEnableDebug();  // the editor can try the app's pauses
    // Once, before the first scene, and after the game has installed its GameActionDelegate.
    static void OnRuntimeMethodLoad(engine::World& world);
};

class HalixStateActionDelegate {
public:
    virtual ~HalixStateActionDelegate() = default;
    virtual void StopPlayingGameIfNeeded() = 0;
    virtual void ResumeStoppedGameIfNeeded() = 0;
    virtual std::string GetActiveScreenName() = 0;
};

// Passes it all on to the game. Others may want the game paused too: then a coordinator decides.
class HalixStateActionDelegateAdapter final : public HalixStateActionDelegate {
public:
    static constexpr const char* PAUSE_REASON = "app";

    // Both may be absent.
    HalixStateActionDelegateAdapter(std::shared_ptr<Platform::GameActionDelegate> gameActionDelegate,
                                    std::shared_ptr<Platform::GameActionCoordinator> gameActionCoordinator);
    void StopPlayingGameIfNeeded() override;
    void ResumeStoppedGameIfNeeded() override;
    std::string GetActiveScreenName() override;

private:
    std::shared_ptr<Platform::GameActionDelegate> gameActionDelegate_;
    std::shared_ptr<Platform::GameActionCoordinator> gameActionCoordinator_;
};

// Leaves the game running behind the launcher.
class HalixDeviceActionDelegate final : public Platform::DeviceActionDelegate {
public:
    void ExitGame() override;
};

// Reports the state of the app, and lets detection and game rest while nobody sees them.
class HalixStateManager final : public engine::Component {
public:
    static inline engine::Ref<HalixStateManager> instance;
    static inline std::shared_ptr<HalixStateActionDelegate> halixStateActionDelegate;

    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;

private:
    void HandlePause(bool pauseStatus);
    void HandleApplicationPause(bool pauseStatus);
    static bool CheckDebugPauseButton();

    bool started_ = false, paused_ = false;
};

}  // namespace Halix::AppSupport
