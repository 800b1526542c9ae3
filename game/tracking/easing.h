// Easing: how a value gets from 0 to 1. Data files store the numbers.
#pragma once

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
}  // namespace Lumora
