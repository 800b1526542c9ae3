// Decides how a camera that can tilt its picture should stand: first so that the players fit it, later whenever they
// keep falling out of it. It acts when a detection arrives.
#pragma once
#include "engine/objects/object.h"
#include "game/tracking/framing/dewarp.h"
#include "game/tracking/motion/histories.h"

namespace Lumora {

class DewarpTweener;

enum class DewarpControllerState { Initializing, Begin, Applying, StableWait, Stable, Begin2, Applying2 };

class DewarpController : public engine::Owner {
public:
    static constexpr DewarpInfo kInitialDewarpInfo{0, 0, 110};  // level

    DynamicDewarpConfig settings;                   // those that it works with now
    std::shared_ptr<IDewarpCalculator> calculator;  // without one it does nothing
    int numOfPlayers = 1;

    void StartRunning(engine::Ref<DewarpTweener> dewarpTweener);  // none: a film
    void StopRunning();
    void HandleCvDetection(const std::shared_ptr<CvDetection>& detection);
    void StartAutoTilt(bool tweening);  // levels anew
    void Reset();

    DewarpControllerState State() const { return state_; }
    bool IsInitializing() const { return state_ < DewarpControllerState::StableWait; }
    bool IsUnstable() const { return IsInitializing() || state_ > DewarpControllerState::Stable; }
    bool IsSettlingFirstTilt() const;  // of a camera that can tilt: poses would jump with the picture
    float DebugGetStableTilt() const { return stableDewarpInfo_.tilt; }

private:
    void Enter(DewarpControllerState state);
    double InState() const;  // milliseconds
    void ApplyDewarpInfo(bool tweening);
    void ApplyInitialDewarpInfo();
    void ApplyLatestDewarpInfo(bool tweening);
    void UpdateEstimatedDewarpInfo(const std::optional<DewarpInfo>& estimate, bool needsRecovery);
    bool NeedsRecovery() const;
    bool HasStableEstimate() const { return stableTiltCount_ > settings.minStableFrames; }
    void HandleState();
    void HandleInitializing();
    void HandleStable();
    void HandleDewarpApplied();
    void UpdateDebugInfo() const;

    DewarpControllerState state_ = DewarpControllerState::Initializing;
    DewarpInfo latestDewarpInfo_ = kInitialDewarpInfo;  // the newest estimate, snapped
    DewarpInfo stableDewarpInfo_ = kInitialDewarpInfo;  // what the camera was told last
    History<bool> needsRecoveryHistory_{0};             // milliseconds
    int64_t stableTiltCount_ = 0;                       // estimates in a row that agree
    double stateStart_ = 0;                             // milliseconds
    bool tweening_ = false;                             // the next tilt glides
    engine::Ref<DewarpTweener> dewarpTweener_;
};

}  // namespace Lumora
