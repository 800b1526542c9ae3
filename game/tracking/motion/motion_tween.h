// How the motion nodes' values get from one to the other: a smoother that hurries when it is far behind, and tweens
// along any of the curves.
#pragma once
#include <glm/ext/quaternion_common.hpp>
#include <glm/geometric.hpp>

#include "engine/async/task.h"
#include "engine/objects/scene.h"
#include "game/tracking/motion/easing.h"

namespace Lumora {

// When a part of the motion nodes works, and by which clock.
enum class UpdateMode { FrameStep, LateFrameStep, FixedStep };

struct ValueSmoother : ZuziviCurve {
    float sensitivity = 1;
    void Fields(engine::FieldList& f) {
        ZuziviCurve::Fields(f);
        FIELDS(f, sensitivity);
    }

    // One step from the current value towards the target. T: float, vec2 or vec3.
    template <class T>
    T Compute(T curValue, T targetValue, UpdateMode updateMode) const {
        const float distance = glm::length(targetValue - curValue);
        const float progress = std::min(TimeStep(updateMode) * distance * sensitivity * 60, 1.f);
        return Remap(progress, 0, 1, curValue, targetValue);
    }

private:
    static float TimeStep(UpdateMode updateMode);  // seconds
};

namespace MotionNodeTween {

inline float Share(EasingCurve curve, float elapsed) {
    return EasingCurveMethods::GetEasingFunc(curve)(elapsed);
}
inline float Share(const engine::Curve& curve, float elapsed) {
    return curve(elapsed);
}
inline float Share(const ZuziviCurve& curve, float elapsed) {
    return curve.Share(elapsed);
}

// T: float, vec2, vec3 or quat; C: one of the curves above. A ZuziviCurve without a curve gives 0, or no rotation.
template <class T, class C>
T Tween(float currentTime, float initialTime, float endTime, const T& startValue, const T& endValue, const C& curve) {
    constexpr bool isRotation = std::is_same_v<T, engine::quat>;
    if constexpr (std::is_same_v<C, ZuziviCurve>)
        if (!curve.HasCurve()) {
            if constexpr (isRotation)
                return engine::quat(1, 0, 0, 0);
            else
                return T(0);
        }
    const float share = Share(curve, (currentTime - initialTime) / (endTime - initialTime));
    if constexpr (isRotation)
        return glm::slerp(startValue, endValue, share);
    else
        return startValue + (endValue - startValue) * share;
}

struct Timing {
    std::optional<engine::Task<>> delay = {};  // awaited first, if delayDuration is above 0
    float delayDuration = 0;                   // seconds
    float duration = 0;                        // seconds
    EasingCurve curve = EasingCurve::LinearTween;
    bool ignoreTimescale = false;
};
struct Parts {
    bool position = true, rotation = true;
};

// Frame by frame, until the task or its host ends. Places are in the world.
engine::Task<> MoveTransform(const engine::Owner& host, engine::Ref<engine::Node> targetTransform, engine::vec3 origin,
                             engine::vec3 destination, Timing timing);
// From one node to the other, wherever these are by then.
engine::Task<> MoveTransform(const engine::Owner& host, engine::Ref<engine::Node> targetTransform,
                             engine::Ref<engine::Node> origin, engine::Ref<engine::Node> destination, Parts parts,
                             Timing timing);
// Places are those of a rectangle in its parent.
engine::Task<> MoveUiRect(const engine::Owner& host, engine::Ref<engine::Node> targetTransform, engine::vec3 origin,
                          engine::vec3 destination, Timing timing);
// On a circle around the center's vertical axis, `angle` degrees far, then to the destination. It doesn't turn itself.
engine::Task<> RotateTransformAround(const engine::Owner& host, engine::Ref<engine::Node> targetTransform,
                                     engine::Ref<engine::Node> center, engine::Ref<engine::Node> destination,
                                     float angle, Timing timing);

}  // namespace MotionNodeTween
}  // namespace Lumora
