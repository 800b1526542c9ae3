// Easing: how a value gets from 0 to 1. Data files store the numbers.
#pragma once
#include "engine/animation/easing.h"

namespace Lumora {

enum class EasingCurve {
    LinearTween,
    EaseInQuadratic,
    EaseOutQuadratic,
    EaseInOutQuadratic,
    EaseInCubic,
    EaseOutCubic,
    EaseInOutCubic,
    EaseInQuartic,
    EaseOutQuartic,
    EaseInOutQuartic,
    EaseInQuintic,
    EaseOutQuintic,
    EaseInOutQuintic,
    EaseInSinusoidal,
    EaseOutSinusoidal,
    EaseInOutSinusoidal,
    EaseInBounce,
    EaseOutBounce,
    EaseInOutBounce,
    EaseInOverhead,
    EaseOutOverhead,
    EaseInOutOverhead,
    EaseInExponential,
    EaseOutExponential,
    EaseInOutExponential,
    EaseInElastic,
    EaseOutElastic,
    EaseInOutElastic,
    EaseInCircular,
    EaseOutCircular,
    EaseInOutCircular,
    AntiLinearTween,
    AlmostIdentity
};

using EasingFunction = float (*)(float);

namespace EasingCurveMethods {

EasingFunction GetEasingFunc(EasingCurve curve);  // throws std::out_of_range for other numbers
// Neither the elapsed share nor the result is kept between the ends.
float Tween(EasingCurve curve, float currentTime, float initialTime, float endTime, float startValue, float endValue);

}  // namespace EasingCurveMethods

enum class MotionNodeCurveType { None, EasingCurve, KeyframeCurve };

// A curve as designers choose it: a named one, or one drawn with keys.
struct ZuziviCurve {
    MotionNodeCurveType curveType = MotionNodeCurveType::EasingCurve;
    EasingCurve easingCurve = EasingCurve::EaseOutCubic;
    engine::Curve keyframeCurve;
    void Fields(engine::FieldList& f) { FIELDS(f, curveType, easingCurve, keyframeCurve); }

    bool HasCurve() const { return curveType != MotionNodeCurveType::None; }
    // The value at `progress` between `min` and `max`; without a curve the end value. T: float, vec2 or vec3.
    template <class T>
    T Remap(float progress, float min, float max, T startValue, T endValue) const {
        return HasCurve() ? startValue + (endValue - startValue) * Share((progress - min) / (max - min)) : endValue;
    }

    float Share(float elapsed) const;  // eased; throws std::out_of_range without a curve
};

}  // namespace Lumora
