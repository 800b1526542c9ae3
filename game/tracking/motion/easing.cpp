/*
 * Turns an elapsed share into an eased one through a table of plain functions indexed by the
 * curve's number. Out and InOut build their variants from a starting function at compile time, so
 * a shape is written once. Tween and Share look the function up and call it without clamping the
 * share.
 */
#include "game/tracking/motion/easing.h"

#include <numbers>

namespace Lumora {
namespace {

constexpr float pi = std::numbers::pi_v<float>;

float Linear(float t) {
    return t;
}
float LinearAnti(float t) {
    return 1 - t;
}
float AlmostIdentity(float t) {
    return t * t * (2 - t);
}

// Each family is told by how it begins.
float Quadratic(float t) {
    return t * t;
}
float Cubic(float t) {
    return t * t * t;
}
float Quartic(float t) {
    return std::pow(t, 4.f);
}
float Quintic(float t) {
    return std::pow(t, 5.f);
}
float Sinusoidal(float t) {
    return std::sin(t * pi / 2 - pi / 2) + 1;
}
float Bounce(float t) {
    return std::exp2(-10 * t) * std::sin((t - 0.075f) * 2 * pi / 0.3f) + 1;
}
float Overhead(float t) {
    // Dips below 0 first: at 0.5 it gives 0.25 * (1.3 - 1.6) = -0.075.
    return t * t * (2.6f * t - 1.6f);
}
float Exponential(float t) {
    // The formula alone would start at 2^-10, about 0.001, instead of 0.
    return t == 0 ? 0 : std::exp2(10 * (t - 1));
}
float Elastic(float t) {
    if (t == 0 || t == 1) return t;
    return std::exp2(10 * (t - 1)) * std::sin((t - 1.1f) * -2 * pi / 0.4f);
}
float Circular(float t) {
    return 1 - std::sqrt(1 - t * t);
}

template <EasingFunction in>
float Out(float t) {
    return 1 - in(1 - t);
}
template <EasingFunction in>
float InOut(float t) {
    // Quadratic at 0.25 gives 0.5 * 0.25 = 0.125, and at 0.75 the mirrored 1 - 0.125 = 0.875.
    return t < 0.5f ? 0.5f * in(2 * t) : 1 - 0.5f * in(2 * (1 - t));
}

constexpr EasingFunction functions[] = {  // in the order of EasingCurve
    Linear,
    Quadratic,
    Out<Quadratic>,
    InOut<Quadratic>,
    Cubic,
    Out<Cubic>,
    InOut<Cubic>,
    Quartic,
    Out<Quartic>,
    InOut<Quartic>,
    Quintic,
    Out<Quintic>,
    InOut<Quintic>,
    Sinusoidal,
    Out<Sinusoidal>,
    InOut<Sinusoidal>,
    Bounce,
    Out<Bounce>,
    InOut<Bounce>,
    Overhead,
    Out<Overhead>,
    InOut<Overhead>,
    Exponential,
    Out<Exponential>,
    InOut<Exponential>,
    Elastic,
    Out<Elastic>,
    InOut<Elastic>,
    Circular,
    Out<Circular>,
    InOut<Circular>,
    LinearAnti,
    AlmostIdentity};
// Checks the count alone: two swapped entries would still compile.
static_assert(std::size(functions) == size_t(EasingCurve::AlmostIdentity) + 1);

}  // namespace

EasingFunction EasingCurveMethods::GetEasingFunc(EasingCurve curve) {
    // A negative number becomes a huge size_t, so this one test catches it too.
    if (size_t(curve) >= std::size(functions))
        throw std::out_of_range("curve: there is no easing " + std::to_string(int(curve)));
    return functions[size_t(curve)];
}

float EasingCurveMethods::Tween(EasingCurve curve, float currentTime, float initialTime, float endTime,
                                float startValue, float endValue) {
    // The two times must differ. Time 3 between 2 and 6 is a share of 0.25; EaseInQuadratic makes
    // it 0.0625, so 10 to 20 gives 10.625.
    float elapsed = (currentTime - initialTime) / (endTime - initialTime);
    return startValue + (endValue - startValue) * GetEasingFunc(curve)(elapsed);
}

float ZuziviCurve::Share(float elapsed) const {
    if (curveType == MotionNodeCurveType::EasingCurve) return EasingCurveMethods::GetEasingFunc(easingCurve)(elapsed);
    if (curveType == MotionNodeCurveType::KeyframeCurve) return keyframeCurve(elapsed);
    throw std::out_of_range("curveType: there is no type " + std::to_string(int(curveType)));
}

}  // namespace Lumora
