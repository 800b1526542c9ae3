/*
 * Samples a motion node's value into a history limited by time and looks for movement in it. The
 * controller's update mode picks the hook that takes the sample; the tracker then works out the
 * velocity and raises onHistoryUpdated. The detector listens to that event, measures the longest
 * way along its direction up to the newest sample and passes the result on with the one before.
 */
#include "game/tracking/motion/motion_history.h"

#include "engine/base/format.h"
#include "game/tracking/numeric.h"

template struct engine::Registered<Lumora::MotionNodeHistoryTracker>;
template struct engine::Registered<Lumora::MotionNodeDirectionalMovementDetector>;

namespace Lumora {

using engine::vec2, engine::vec3;

// ---- History ----

void MotionNodeHistoryTracker::Fields(engine::FieldList& f) {
    FIELDS(f, motionNodeController, validTimeWindow);
}

void MotionNodeHistoryTracker::OnUpdate() {
    if (motionNodeController->updateMode == UpdateMode::FrameStep) HandleNewValue();
}
void MotionNodeHistoryTracker::OnLateUpdate() {
    if (motionNodeController->updateMode == UpdateMode::LateFrameStep) HandleNewValue();
}
void MotionNodeHistoryTracker::OnFixedUpdate() {
    if (motionNodeController->updateMode == UpdateMode::FixedStep) HandleNewValue();
}

void MotionNodeHistoryTracker::HandleNewValue() {
    if (UpdateHistory()) onHistoryUpdated.Raise();
}

bool MotionNodeHistoryTracker::UpdateHistory() {
    const double now = engine::Frames().UnscaledTime();
    // Comes before the check, so old samples leave even while the node isn't detected; the
    // velocity then stays as it was.
    history_.UpdateCurrentFrameTime(now);
    if (!motionNodeController->NodeDetected()) return false;
    history_.Add(MotionNodeHistoryItem(*motionNodeController), now);
    currentVelocity_ = CalculateVelocity();
    return true;
}

vec3 MotionNodeHistoryTracker::CalculateVelocity() const {
    auto& items = history_.ItemsFromNewToOld();
    if (items.size() < 3) return vec3(0);
    // Net displacement over time: from 1 to 3 in 0.5 seconds is 4, whatever lies between. The span
    // isn't 0, as History takes only rising times.
    return (items.front().item.value - items.back().item.value) / float(history_.TimeSpan());
}

// ---- Movement ----

std::string MotionNodeDirectionalMovementDetector::DirectionalMovement::ToDebugString() const {
    return engine::Format(
        "\nhasEnoughMotion: {0}\nmotionProgress: {1}\ncontinuousDetectionId: {2}\nprojection: {3}\nstartPt: {4}\n"
        "endPt: {5}\ndurationInSeconds: {6}\n",
        hasEnoughMotion, motionProgress, continuousDetectionId, projection, BasicUtils::ToString(startPt, 2),
        BasicUtils::ToString(endPt, 2), durationInSeconds ? engine::NumberText(*durationInSeconds) : "");
}

void MotionNodeDirectionalMovementDetector::Fields(engine::FieldList& f) {
    FIELDS(f, motionNodeHistoryTracker, moveLengthThreshold, direction);
}

void MotionNodeDirectionalMovementDetector::OnEnable() {
    // The tracker must be set by now and stay the same until OnDisable, which removes the listener
    // from whichever tracker is set then.
    motionNodeHistoryTracker->onHistoryUpdated.Add(*this, [this] { DetectMotion(); });
}
void MotionNodeDirectionalMovementDetector::OnDisable() {
    motionNodeHistoryTracker->onHistoryUpdated.Remove(*this);
}

void MotionNodeDirectionalMovementDetector::DetectMotion() {
    auto& items = motionNodeHistoryTracker->GetHistory().ItemsFromNewToOld();
    if (items.empty()) {
        lastHasEnoughMotion_ = false;
        AnnounceDetection({});
        return;
    }
    const float length = glm::length(direction);
    // A direction of almost no length gives projections of 0 instead of a division by zero.
    const vec2 unit = length > 0.00001f ? direction / length : vec2(0), newest = items.front().item.value;
    DirectionalMovement movement;
    movement.durationInSeconds = 0;
    for (auto& [item, time] : items) {
        const double projection = glm::dot(unit, newest - vec2(item.value));
        // Projections of 0 or less don't count, and of equal ones the newer start wins. With
        // direction (2, 0) and x going 0.1, 0, 0.3, the start is 0 and the projection 0.3.
        if (projection <= movement.projection) continue;
        movement.projection = movement.motionProgress = projection;
        movement.startPt = item.value;
        movement.endPt = newest;
        movement.durationInSeconds = items.front().frameTime - time;
    }
    movement.hasEnoughMotion = movement.projection > moveLengthThreshold;
    // Counts up only when the threshold is newly passed, so the samples of one movement share an
    // id.
    if (movement.hasEnoughMotion && !lastHasEnoughMotion_) ++curContinuousDetectionId_;
    movement.continuousDetectionId = curContinuousDetectionId_;
    AnnounceDetection(movement);
    lastHasEnoughMotion_ = movement.hasEnoughMotion;
}

void MotionNodeDirectionalMovementDetector::AnnounceDetection(const DirectionalMovement& detection) {
    debugText_ = detection.ToDebugString();
    // Raised before lastMovement_ changes, so listeners get the previous one too; the first time
    // there is none.
    captureDetection.Raise({lastMovement_, detection});
    lastMovement_ = detection;
}

}  // namespace Lumora
