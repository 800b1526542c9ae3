// Notes that last: one is held, the other shaken. They are judged at their end, by what the player did on the way.
#pragma once
#include "game/gameplay/note.h"

namespace Lumora {
class CrazyMotionDetector;
struct CrazyMotionDetection;
}  // namespace Lumora

namespace Durazi {

class LongNoteCore : public NoteCore {
public:
    engine::Event<LongNoteCore&> LongNoteFinished;

protected:
    void ResetAllState() override;
    void RemoveAllListeners() override;
    void UpdateState() override;
    bool IsJudged() const override { return finished_; }
    virtual void HandleStartedTouchingBar();
    virtual void HandleStartedTouchingBarEarlyTriggerForAudio();
    virtual void HandleLongNoteFinish();

    bool isOnBar_ = false, hasTouchedBar_ = false, finished_ = false;

private:
    bool hasTouchedBarForPlayingDelayAudio_ = false;
};

class HoldNote final : public LongNoteCore {
public:
    float offDurationThreshold = 0.5f;           // seconds; a longer break ends the hold for good
    float perfectHitPercentageThreshold = 0.5f;  // of its duration

    engine::Event<HoldNote&, bool> StartedTouchingBar;  // whether it was held at that moment
    engine::Event<HoldNote&> StartedTouchingBarEarlyTriggerForAudio;
    engine::Event<HoldNote&> HoldStarted;
    engine::Event<HoldNote&, bool> HoldStopped;  // whether it was completed
    engine::Event<HoldNote&> HoldInvalidated;

    void SetToggleState(engine::Ref<ToggleStateCore> toggleState) { toggleState_ = toggleState; }
    bool IsOn() const;
    NoteGrade ComputeNoteGrade(float hitPercentage) const;

    void Fields(engine::FieldList&) override;

protected:
    void ResetAllState() override;
    void RemoveAllListeners() override;
    void UpdateState() override;
    void HandleStartedTouchingBar() override;
    void HandleStartedTouchingBarEarlyTriggerForAudio() override;
    void HandleLongNoteFinish() override;

private:
    void Stop(bool completed);

    engine::Ref<ToggleStateCore> toggleState_;
    bool hasStartedHolding_ = false, isInvalidated_ = false;
    float hitDuration_ = 0, currentOffDuration_ = 0;  // seconds on the bar
};

// The frantic note. Movement gives it energy, which fades away all the time.
class CrazyNote final : public LongNoteCore {
public:
    static constexpr float autoHitInterval = 0.2f;  // seconds

    float inPlacePredictionTime = 0;  // seconds before its start, when it appears at its place
    float decayTimeSigma = 0.3f;      // seconds
    float activatedTimelyEnergyThreshold = 2;
    float activatedTimeRatioThresholdForPerfect = 0.4f, activatedTimeRatioThresholdForGood = 0.2f;
    float completionScaleMultiplier = 3;

    engine::Event<CrazyNote&> HitUnit;  // one movement up and down
    engine::Event<CrazyNote&, bool> ActivationChanged, ActivationOnBarChanged;
    engine::Event<CrazyNote&, float> ProgressUpdated;  // every frame until its end

    void SetCrazyMotionDetector(engine::Ref<Lumora::CrazyMotionDetector> detector);
    float PredictionTime() const { return inPlacePredictionTime; }
    float CurrentActivationTimeRatio() const { return totalActivatedTime_ / noteItem_->Duration(); }
    static double DecayRate(double seconds, double sigma);

    void Fields(engine::FieldList&) override;

protected:
    void ResetAllState() override;
    void RemoveAllListeners() override;
    void UpdateState() override;
    void UpdateLook() override;
    void HandleStartedTouchingBar() override;
    void HandleLongNoteFinish() override;

private:
    void HandleMotion(const Lumora::CrazyMotionDetection& motion);
    void UpdateActivation(double now);
    void UpdateProgress();
    void HitAutomatically(double now);
    void TriggerUnit();

    engine::Ref<Lumora::CrazyMotionDetector> crazyMotionDetector_;
    float timelyEnergy_ = 0, totalActivatedTime_ = 0;
    double lastEnergyUpdateTime_ = 0, lastAutoHitTime_ = 0;  // of the fixed steps; 0: never
    bool activated_ = false, activatedOnBar_ = false;
};

}  // namespace Durazi
