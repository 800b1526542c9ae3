// What a motion node did lately: how fast it moves, and whether it moved far enough in one direction.
#pragma once
#include "game/tracking/motion/histories.h"
#include "game/tracking/motion/motion_node_controller.h"

namespace Lumora {

struct MotionNodeHistoryItem {
    explicit MotionNodeHistoryItem(const MotionNodeController& controller)
        : value(controller.Value()), poseScale(controller.LastPoseScale()) {}
    engine::vec3 value;
    float poseScale;
};

class MotionNodeHistoryTracker final : public engine::Component {
public:
    static constexpr int callOrder = 1;  // after its controller
    void Fields(engine::FieldList&) override;
    void OnCreate() override { Reset(); }
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnFixedUpdate() override;

    engine::Ref<MotionNodeController> motionNodeController;
    double validTimeWindow = 1;  // seconds

    engine::Event<> onHistoryUpdated;  // a sample was added
    const History<MotionNodeHistoryItem>& GetHistory() const { return history_; }
    engine::vec3 GetVelocity() const { return currentVelocity_; }  // a second, at the last sample
    void Reset() { history_ = History<MotionNodeHistoryItem>(validTimeWindow); }

private:
    void HandleNewValue();
    bool UpdateHistory();
    engine::vec3 CalculateVelocity() const;

    History<MotionNodeHistoryItem> history_{1};
    engine::vec3 currentVelocity_{0};
};

class MotionNodeDirectionalMovementDetector final : public engine::Component {
public:
    // The longest way along the direction that ends at the newest sample.
    struct DirectionalMovement {
        bool hasEnoughMotion = false;
        double motionProgress = 0;
        int continuousDetectionId = 0;  // counts up with each movement
        double projection = 0;
        engine::vec2 startPt{0}, endPt{0};
        std::optional<double> durationInSeconds;
        std::string ToDebugString() const;
    };
    struct DirectionalMovementEvent {
        std::optional<DirectionalMovement> previous;
        DirectionalMovement current;
    };

    void Fields(engine::FieldList&) override;
    void OnEnable() override;
    void OnDisable() override;

    engine::Ref<MotionNodeHistoryTracker> motionNodeHistoryTracker;
    double moveLengthThreshold = 0.1;  // in the units of the controller's value
    engine::vec2 direction{0};

    engine::Event<const DirectionalMovementEvent&> captureDetection;  // for each sample
    const std::string& DebugText() const { return debugText_; }
    void Reset() { motionNodeHistoryTracker->Reset(); }

private:
    void DetectMotion();
    void AnnounceDetection(const DirectionalMovement& detection);

    int curContinuousDetectionId_ = 0;
    bool lastHasEnoughMotion_ = false;
    std::optional<DirectionalMovement> lastMovement_;
    std::string debugText_;
};

}  // namespace Lumora
