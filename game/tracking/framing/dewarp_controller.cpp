#include "game/tracking/framing/dewarp_controller.h"

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "game/tracking/camera/camera_source.h"
#include "game/tracking/framing/dewarp_tweener.h"
#include "game/tracking/numeric.h"
#include "game/tracking/runtime_status_bar.h"

namespace Lumora {

using enum DewarpControllerState;

// Milliseconds. The camera's confirmation may never come.
constexpr double kBeginTimeout = 1000, kStableWaitTimeout = 1000, kInitializingTimeout = 1000, kApplyingTimeout = 200;

// ---- Start and stop ----

void DewarpController::StartRunning(engine::Ref<DewarpTweener> dewarpTweener) {
    engine::LogInfo("DewarpEngine: starting with initial DewarpInfo {0}", stableDewarpInfo_.ToString());
    needsRecoveryHistory_ = History<bool>(settings.recoveryDelay);
    dewarpTweener_ = dewarpTweener;
    if (dewarpTweener_) {
        dewarpTweener_->DewarpTweeningEnd.Remove(*this);
        dewarpTweener_->DewarpTweeningEnd.Add(*this, [this](const DewarpInfo&) { HandleDewarpApplied(); });
    }
    ApplyDewarpInfo(false);
    if (state_ == Initializing) HandleState();
    if (!settings.autoTiltOnStart || settings.continuousAutoTiltMode == ContinuousAutoTiltMode::Off) return;
    Enter(Initializing);
    HandleState();
}

void DewarpController::StopRunning() {
    if (dewarpTweener_) dewarpTweener_->DewarpTweeningEnd.Remove(*this);
    dewarpTweener_ = nullptr;
}

void DewarpController::StartAutoTilt(bool tweening) {
    if ((state_ != StableWait && state_ != Stable) || !dewarpTweener_ || !dewarpTweener_->HasDewarpModule()) return;
    tweening_ = tweening;
    Enter(Begin2);
}

void DewarpController::Reset() {
    stableTiltCount_ = 0;
    stableDewarpInfo_ = latestDewarpInfo_ = kInitialDewarpInfo;
    dewarpTweener_ = nullptr;
    stateStart_ = 0;
    state_ = Initializing;
}

bool DewarpController::IsSettlingFirstTilt() const {
    return IsInitializing() && calculator && dewarpTweener_ && dewarpTweener_->GetDewarpModule();
}

// ---- What the camera is told ----

void DewarpController::ApplyDewarpInfo(bool tweening) {
    if (dewarpTweener_)
        dewarpTweener_->ApplyDewarpInfo(stableDewarpInfo_, tweening);
    else
        engine::LogInfo("Cannot apply DewarpInfo. dewarpTweener is null");
}

void DewarpController::ApplyInitialDewarpInfo() {
    stableDewarpInfo_ = kInitialDewarpInfo;
    ApplyDewarpInfo(false);
}

void DewarpController::ApplyLatestDewarpInfo(bool tweening) {
    stableDewarpInfo_ = latestDewarpInfo_;
    ApplyDewarpInfo(tweening);
    tweening_ = settings.continuousAutoTiltTweening;
}

void DewarpController::HandleDewarpApplied() {
    if (state_ == Applying || state_ == Applying2)
        Enter(StableWait);
    else
        engine::LogInfo("DewarpInfo applied in state {0}", engine::EnumName(state_));
}

// ---- Each detection ----

void DewarpController::HandleCvDetection(const std::shared_ptr<CvDetection>& detection) {
    if (calculator) {
        calculator->SetNumOfPlayers(numOfPlayers);
        calculator->HandleCvDetection(detection);
        DewarpInfo current = stableDewarpInfo_;
        if (IDewarpModule* module = dewarpTweener_ ? dewarpTweener_->GetDewarpModule() : nullptr)
            current = {module->GetDewarpParam(DewarpProperty::Pitch), module->GetDewarpParam(DewarpProperty::Yaw),
                       module->GetDewarpParam(DewarpProperty::Fov)};
        std::optional<DewarpInfo> estimate;
        bool needsRecovery = false;
        calculator->EstimateDewarpInfo(settings.autoTiltPriority, current, estimate, needsRecovery);
        UpdateEstimatedDewarpInfo(estimate, needsRecovery);
        HandleState();
    }
    UpdateDebugInfo();
}

static std::pair<float, float> TiltRange(AutoTiltPriority priority) {
    if (priority == AutoTiltPriority::HalfBody) return {-18.f, 6.f};
    if (priority == AutoTiltPriority::FullBody) return {-20.f, 20.f};
    return {0.f, 0.f};
}

void DewarpController::UpdateEstimatedDewarpInfo(const std::optional<DewarpInfo>& estimate, bool needsRecovery) {
    const double now = BasicUtils::NowMs();
    if (estimate) {
        const auto [lowest, highest] = TiltRange(settings.autoTiltPriority);
        const float step = settings.tiltAngleStepSize;
        const float tilt =
            lowest + std::nearbyint((std::clamp(estimate->tilt, lowest, highest) - lowest) / step) * step;
        const bool agrees = std::abs(tilt - latestDewarpInfo_.tilt) < settings.tiltAngleLeeway;
        stableTiltCount_ = agrees ? stableTiltCount_ + 1 : 0;
        latestDewarpInfo_.tilt = tilt;
    } else {
        stableTiltCount_ = 0;
    }
    needsRecoveryHistory_.Add(needsRecovery, now);
    needsRecoveryHistory_.UpdateCurrentFrameTime(now);
}

bool DewarpController::NeedsRecovery() const {
    constexpr double kRecoveryDelayThreshold = 0.8, kRecoveryThreshold = 0.9;
    if (needsRecoveryHistory_.TimeSpan() <= settings.recoveryDelay * kRecoveryDelayThreshold) return false;
    auto& flags = needsRecoveryHistory_.ItemsFromNewToOld();
    const auto count = std::count_if(flags.begin(), flags.end(), [](auto& flag) { return flag.item; });
    return double(count) > double(flags.size()) * kRecoveryThreshold;
}

// ---- States ----

void DewarpController::Enter(DewarpControllerState state) {
    state_ = state;
    stateStart_ = BasicUtils::NowMs();
}

double DewarpController::InState() const {
    return BasicUtils::NowMs() - stateStart_;
}

void DewarpController::HandleState() {
    switch (state_) {
        case Initializing:
            return HandleInitializing();
        case Begin:
            if (!settings.autoTiltOnStart) {
                Enter(Stable);
            } else if (InState() > kBeginTimeout) {
                Enter(Applying);
                ApplyInitialDewarpInfo();
            } else if (HasStableEstimate()) {
                Enter(Applying);
                ApplyLatestDewarpInfo(false);
            }
            return;
        case Applying:
        case Applying2:
            if (InState() <= kApplyingTimeout) return;
            engine::LogInfo("DewarpController: BUG(#279) apply dewarp info timeout during {0}",
                            engine::EnumName(state_));
            Enter(StableWait);
            return;
        case StableWait:
            if (InState() > kStableWaitTimeout) Enter(Stable);
            return;
        case Stable:
            return HandleStable();
        case Begin2:
            if (InState() > kBeginTimeout) {
                Enter(Applying2);
                ApplyInitialDewarpInfo();
            } else if (HasStableEstimate()) {
                if (latestDewarpInfo_ == stableDewarpInfo_) {
                    Enter(StableWait);
                    tweening_ = settings.continuousAutoTiltTweening;
                } else {
                    Enter(Applying2);
                    ApplyLatestDewarpInfo(tweening_);
                }
            }
            return;
    }
    throw std::out_of_range("state: there is no state " + std::to_string(int(state_)));
}

void DewarpController::HandleInitializing() {
    if (!dewarpTweener_) return;
    const bool canTilt = dewarpTweener_->HasDewarpModule();
    if (dewarpTweener_->HasCameraInitialized()) {
        if (!canTilt) engine::LogInfo("DewarpController: dewarp not supported by selected camera");
        Enter(canTilt ? Begin : Stable);
    } else if (canTilt && InState() > kInitializingTimeout) {
        engine::LogInfo("DewarpController: BUG(#279) apply dewarp info timeout during Initializing");
        Enter(Begin);
    }
}

void DewarpController::HandleStable() {
    const ContinuousAutoTiltMode mode = settings.continuousAutoTiltMode;
    if (!dewarpTweener_ || !dewarpTweener_->HasDewarpModule() || mode == ContinuousAutoTiltMode::Off) return;
    if (NeedsRecovery()) {
        needsRecoveryHistory_.Clear();
        Enter(Begin2);
    } else if (mode == ContinuousAutoTiltMode::Tracking && HasStableEstimate() &&
               std::abs(stableDewarpInfo_.tilt - latestDewarpInfo_.tilt) >= settings.tiltAngleStepSize) {
        Enter(Applying2);
        ApplyLatestDewarpInfo(tweening_);
    }
}

void DewarpController::UpdateDebugInfo() const {
    IDewarpModule* module = dewarpTweener_ ? dewarpTweener_->GetDewarpModule() : nullptr;
    if (!module || !RuntimeStatusBar::instance) return;
    static constexpr const char *modes[] = {"Off", "Rcv", "Trc"}, *priorities[] = {"H", "F"};
    RuntimeStatusBar::instance->extraStatus = engine::Format(
        "Dewarp: {0}° {1} {2} {3}", module->GetDewarpParam(DewarpProperty::Pitch), engine::EnumName(state_),
        modes[int(settings.continuousAutoTiltMode)], priorities[int(settings.autoTiltPriority)]);
}

}  // namespace Lumora
