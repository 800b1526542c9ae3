/*
 * Supplies the clock for the smoother and the coroutines that move nodes over time. Each coroutine
 * hands a step to Run, which waits out the delay and calls it with the elapsed time while that is
 * below the duration. Since the step never sees the full duration, each coroutine then sets the
 * final place itself.
 */
#include "game/tracking/motion/motion_tween.h"

#include <glm/gtc/quaternion.hpp>

namespace Lumora {

using engine::Node, engine::Owner, engine::quat, engine::Ref, engine::Task, engine::vec3;

float ValueSmoother::TimeStep(UpdateMode updateMode) {
    switch (updateMode) {
        case UpdateMode::FrameStep:
        case UpdateMode::LateFrameStep:
            return float(engine::Frames().Delta());
        case UpdateMode::FixedStep:
            return float(engine::FrameLoop::fixedStep);
    }
    throw std::out_of_range("updateMode: there is no mode " + std::to_string(int(updateMode)));
}

namespace MotionNodeTween {

// Calls the step once a frame with the time that has passed, until the duration has.
template <class Step>
static Task<> Run(const Owner&, Timing timing, Step step) {
    if (timing.delayDuration > 0 && timing.delay) co_await *timing.delay;
    // The first step gets 0. With a duration of 1 and frames of 0.25, steps run at 0, 0.25, 0.5
    // and 0.75, and the loop ends a frame later. A duration of 0 runs no step, so Tween never
    // divides by it.
    for (double elapsed = 0; elapsed < timing.duration; co_await engine::NextFrame()) {
        step(float(elapsed));
        elapsed += timing.ignoreTimescale ? engine::Frames().UnscaledDelta() : engine::Frames().Delta();
    }
}

Task<> MoveTransform(const Owner& host, Ref<Node> targetTransform, vec3 origin, vec3 destination, Timing timing) {
    co_await Run(host, timing, [=](float elapsed) {
        targetTransform->SetWorldPosition(Tween(elapsed, 0, timing.duration, origin, destination, timing.curve));
    });
    targetTransform->SetWorldPosition(destination);
}

Task<> MoveUiRect(const Owner& host, Ref<Node> targetTransform, vec3 origin, vec3 destination, Timing timing) {
    co_await Run(host, timing, [=](float elapsed) {
        // Writes the position within the parent, where MoveTransform writes the one in the world.
        targetTransform->position = Tween(elapsed, 0, timing.duration, origin, destination, timing.curve);
    });
    targetTransform->position = destination;
}

Task<> MoveTransform(const Owner& host, Ref<Node> targetTransform, Ref<Node> origin, Ref<Node> destination, Parts parts,
                     Timing timing) {
    co_await Run(host, timing, [=](float elapsed) {
        // Generic because it serves both vectors and quaternions; Tween picks slerp for the
        // latter. Both nodes are read again in each step, so the path follows them if they move.
        auto between = [&](const auto& from, const auto& to) {
            return Tween(elapsed, 0, timing.duration, from, to, timing.curve);
        };
        if (parts.position)
            targetTransform->SetWorldPosition(between(origin->WorldPosition(), destination->WorldPosition()));
        if (parts.rotation)
            targetTransform->SetWorldRotation(between(origin->WorldRotation(), destination->WorldRotation()));
    });
    if (parts.position) targetTransform->SetWorldPosition(destination->WorldPosition());
    if (parts.rotation) targetTransform->SetWorldRotation(destination->WorldRotation());
}

Task<> RotateTransformAround(const Owner& host, Ref<Node> targetTransform, Ref<Node> center, Ref<Node> destination,
                             float angle, Timing timing) {
    // The delay is awaited here, before the start position is read below, so a move made during
    // the delay still counts. The exchange empties it, so Run doesn't await it again.
    if (timing.delayDuration > 0 && timing.delay) co_await *std::exchange(timing.delay, std::nullopt);
    co_await Run(host, timing, [=, start = targetTransform->WorldPosition()](float elapsed) {
        const float degrees = Tween(elapsed, 0, timing.duration, 0.f, angle, timing.curve);
        const vec3 middle = center->WorldPosition(), up = center->WorldRotation() * vec3(0, 1, 0);
        // Turns the starting offset, not the last one, so errors don't add up. With an angle of
        // 180 and a linear curve, half the duration gives 90 degrees. The center may move or tilt
        // meanwhile, and the circle goes with it.
        targetTransform->SetWorldPosition(middle + glm::angleAxis(glm::radians(degrees), up) * (start - middle));
    });
    targetTransform->SetWorldPosition(destination->WorldPosition());
}

}  // namespace MotionNodeTween
}  // namespace Lumora
