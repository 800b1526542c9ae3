// What the device around the game wants of it: that a play stops, that no key counts, that the camera sees nobody.
#pragma once
#include "engine/async/stream.h"
#include "game/core/singleton.h"

namespace Durazi {

// Made after the camera guard, which it watches from then on.
class QuinceIntegrationManager final : public Singleton<QuinceIntegrationManager> {
public:
    class GameActionDelegate;  // what the device calls; in game/flow

    void OnCreate() override;

    static const engine::Property<bool>& IsCameraMutedProperty();
    static void SetIsCameraMutedForDebug(bool value);  // changes nothing without a camera guard
    static bool IsKeyboardControlDisabled() { return Requests().keyboardControlDisabled.Get(); }

    // The device asks for it, or the camera is muted.
    const engine::Property<bool>& PreferGameStopped() const { return preferGameStopped_; }
    engine::Task<> WaitForResumeIfNeeded(engine::CancelToken cancellationToken);  // ends once no stop is wanted

private:
    struct DeviceRequests {  // they count also while there is no component
        engine::Property<bool> gameStopped, keyboardControlDisabled, cameraMuted;  // the last one: without a guard
    };
    static DeviceRequests& Requests();

    engine::Property<bool> preferGameStopped_;
};

}  // namespace Durazi
