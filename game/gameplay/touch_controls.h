// How bodies fill toggle states: hands that touch, shaking, and strokes.
#pragma once
#include "game/bodypose/motion_detectors.h"
#include "game/bodypose/pose_controls.h"
#include "game/gameplay/toggle_state.h"

namespace Durazi {

// A knob on the player's hand, which no pose has a node for. It touches what its collider enters.
class ArmTouchControl final : public Lumora::PlayerKnobCore {
public:
    Lumora::BodyPose::NodeIndex elbowNodeIndex = Lumora::BodyPose::LeftElbow,
                                wristNodeIndex = Lumora::BodyPose::LeftWrist;
    float extendRatioForHand = 1;  // 1 at the wrist; above it beyond the wrist
    float smoothTime = 0;          // seconds
    void Fields(engine::FieldList&) override;

private:
    bool UpdateOnPoseDetection(const Lumora::BodyPoseDetection& detection) override;
};

// Full while the player shakes.
class CrazyMotionControl final : public engine::Component {
public:
    engine::Ref<ToggleState> toggleState;
    engine::Ref<Lumora::CrazyMotionDetector> crazyMotionDetector;
    double repsCountHistoryTimeWindow = 0.5;  // seconds
    int activateThreshold = 2;                // repetitions within that time
    bool countX = true, countY = true;

    float GetInstantTotalRepsCount() const { return repsCountHistory_.Sum(); }
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;

private:
    Lumora::FloatHistory repsCountHistory_{0};
};

// Full after a stroke in its detector's direction, until a note uses it up. One movement hits one note.
class StrokeControl final : public engine::Component {
public:
    engine::Ref<ToggleState> toggleState;
    engine::Ref<Lumora::DirectionalMotionDetector> directionalMotionDetector;

    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void OnFixedUpdate() override;

private:
    void HandleDetection(const Lumora::DirectionalMotionDetection& detection);
    bool HandIsSeen() const;

    int lastContinuousDetectionId_ = -1;
    bool isLastDetectionConsumed_ = false, isLastDetectionInProgress_ = false;
    Lumora::Presence hand_;
};

}  // namespace Durazi
