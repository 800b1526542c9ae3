/*
 * Advances booleans, numbers, vectors, angles and rectangles towards a remembered target, one step
 * per Update. Each step copies the state, changes the copy and sets it back in one go, so readers
 * never see it half changed. A call without a target goes on towards the last one, and Set jumps
 * there without gliding.
 */
#include "game/tracking/motion/smoothed_values.h"

#include "engine/base/smooth_damp.h"
#include "game/tracking/numeric.h"

namespace Lumora {

static float OrFrameTime(std::optional<float> deltaTime) {
    // The unscaled time keeps the smoothing at its usual pace when the game's time scale changes.
    return deltaTime ? *deltaTime : float(engine::Frames().UnscaledDelta());
}

SmoothBool::SmoothBool(float defaultPositiveSmoothTime, float defaultNegativeSmoothTime, float rate, bool initialValue)
    : defaultPositiveSmoothTime_(defaultPositiveSmoothTime),
      defaultNegativeSmoothTime_(defaultNegativeSmoothTime),
      rate_(rate) {
    Set(initialValue);
}

void SmoothBool::Set(bool value) {
    rawFloatValue_ = targetFloatValue_ = value;
    state_.Set({value, value, rawFloatValue_});
}

bool SmoothBool::Update(std::optional<bool> newTarget, std::optional<float> deltaTime,
                        std::optional<float> positiveSmoothTime, std::optional<float> negativeSmoothTime) {
    constexpr float epsilon = 0.01f;
    SmoothBoolState next = state_.Get();
    next.target = newTarget.value_or(next.target);
    float passed = OrFrameTime(deltaTime);

    // A ramp that takes the smooth time from end to end, and a level that follows it.
    float time = next.target ? positiveSmoothTime.value_or(defaultPositiveSmoothTime_)
                             : -negativeSmoothTime.value_or(defaultNegativeSmoothTime_);
    // With a smooth time of 0.5, each 0.1 seconds moves the ramp by 0.2, up or down by the sign of
    // time. A smooth time of 0 gives an infinite step, which the clamp turns into a jump to the
    // end.
    targetFloatValue_ = std::clamp(targetFloatValue_ + passed / time, 0.f, 1.f);
    rawFloatValue_ = MathUtils::Lerp(rawFloatValue_, targetFloatValue_, rate_, passed);

    next.floatValue = rawFloatValue_;
    // The answer flips only once the level is within epsilon of the target's end; until then the
    // old one holds, so a short flicker of the target doesn't get through. The published level
    // snaps to 0 or 1, while rawFloatValue_ goes on unrounded.
    if (next.target ? rawFloatValue_ > 1 - epsilon : rawFloatValue_ < epsilon) {
        next.current = next.target;
        next.floatValue = next.target;
    }
    state_.Set(next);
    return next.current;
}

template <class T>
SmoothDamp<T>::SmoothDamp(float defaultSmoothTime, float maxSpeed, std::optional<T> initialValue)
    : defaultSmoothTime_(defaultSmoothTime), maxSpeed_(maxSpeed) {
    if (initialValue) Set(initialValue);
}

template <class T>
T SmoothDamp<T>::Update(std::optional<T> newTarget, std::optional<float> smoothTime, std::optional<float> deltaTime) {
    SmoothDampState<T> next = state_.Get();
    // Falls back from the new target to the last one, then to the current value, then to 0.
    next.target = newTarget ? *newTarget : next.target.value_or(next.current.value_or(T(0)));
    T current = next.current.value_or(*next.target);  // the first step jumps
    // Aim may shift the goal for this step only; the state keeps the target as it was given.
    next.current = engine::SmoothDamp(current, Aim(current, *next.target), next.currentVelocity,
                                      smoothTime.value_or(defaultSmoothTime_), maxSpeed_, OrFrameTime(deltaTime));
    state_.Set(next);
    return *next.current;
}

// The template's bodies are in this file, so another T needs its own line here to link.
template class SmoothDamp<float>;
template class SmoothDamp<engine::vec2>;
template class SmoothDamp<engine::vec3>;

float SmoothDampAngle::Aim(float current, float target) const {
    float way = target - current;
    // Brings the difference into 0 to 360, and the next line turns more than 180 into a way back.
    // From 350 to 10, -340 becomes 20 and the goal is 370; from 10 to 350, 340 becomes -20 and the
    // goal is -10.
    way = std::clamp(way - std::floor(way / 360) * 360, 0.f, 360.f);
    return current + (way > 180 ? way - 360 : way);
}

namespace {
std::optional<engine::vec2> CenterOf(const std::optional<engine::Rect>& rect) {
    return rect ? std::optional(rect->Center()) : std::nullopt;
}
std::optional<engine::vec2> SizeOf(const std::optional<engine::Rect>& rect) {
    return rect ? std::optional(rect->Size()) : std::nullopt;
}
}  // namespace

SmoothDampRect::SmoothDampRect(float defaultSmoothTime, float maxSpeed, std::optional<engine::Rect> initialValue)
    : center_(defaultSmoothTime, maxSpeed, CenterOf(initialValue)),
      size_(defaultSmoothTime, maxSpeed, SizeOf(initialValue)) {}

engine::Rect SmoothDampRect::Update(std::optional<engine::Rect> newTarget, std::optional<float> smoothTime,
                                    std::optional<float> deltaTime) {
    // Center and size glide separately, and the corners are worked out from both. A missing
    // rectangle reaches both as a missing target, so each keeps its last.
    engine::vec2 half = size_.Update(SizeOf(newTarget), smoothTime, deltaTime) * 0.5f;
    engine::vec2 center = center_.Update(CenterOf(newTarget), smoothTime, deltaTime);
    return {center - half, center + half};
}

void SmoothDampRect::Set(std::optional<engine::Rect> value) {
    center_.Set(CenterOf(value));
    size_.Set(SizeOf(value));
}

}  // namespace Lumora
