#include "engine/animation/easing.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace engine {

namespace {

constexpr float pi = std::numbers::pi_v<float>;

// The slow start of each family; ends and middles are made from it.
float Sine(float x) {
    return 1 - std::cos(x * pi / 2);
}
float Quad(float x) {
    return x * x;
}
float Cubic(float x) {
    return x * x * x;
}
float Quart(float x) {
    return x * x * x * x;
}
float Expo(float x) {
    return std::exp2(10 * (x - 1));
}
float Back(float x) {
    return x * x * (2.70158f * x - 1.70158f);
}
float Elastic(float x) {
    return -std::exp2(10 * (x - 1)) * std::sin((x - 1.075f) * pi / .15f);
}
float Bounce(float x) {  // four jumps of a ball, each twice as long as the one before
    float u = (1 - x) * 2.75f, end = -1;
    for (float half : {1.f, .5f, .25f, .125f}) {
        float center = end + half;
        end = center + half;
        if (u <= end) return half * half - (u - center) * (u - center);
    }
    return 0;
}

using Start = float (*)(float);
constexpr Start starts[] = {Sine, Quad, Cubic, Quart, Expo, Back, Elastic, Bounce};

}  // namespace

float Eased(Easing easing, float x) {
    if (easing == Easing::Linear || x <= 0 || x >= 1) return x;
    int index = int(easing) - 1;
    Start start = starts[index / 3];
    switch (index % 3) {
        case 0:
            return start(x);
        case 1:
            return 1 - start(1 - x);
        default:
            return x < .5f ? start(2 * x) / 2 : 1 - start(2 - 2 * x) / 2;
    }
}

float Curve::operator()(float time) const {
    if (empty()) return std::clamp(time, 0.f, 1.f);
    if (time <= front().time) return front().value;
    if (time >= back().time) return back().value;
    size_t i =
        size_t(std::upper_bound(begin(), end(), time, [](float t, auto& key) { return t < key.time; }) - begin());
    auto slope = [this](size_t at) {  // of the line between this key and the one before
        auto &a = (*this)[at - 1], &b = (*this)[at];
        return b.time > a.time ? (b.value - a.value) / (b.time - a.time) : 0;
    };
    auto smooth = [&](size_t at) {
        if (at == 0) return slope(1);
        if (at + 1 == size()) return slope(at);
        float before = slope(at), after = slope(at + 1);
        return before * after <= 0 ? 0 : (before + after) / 2;
    };
    auto &a = (*this)[i - 1], &b = (*this)[i];
    float length = b.time - a.time, x = (time - a.time) / length;
    float leaves = a.slopeAfter.value_or(smooth(i - 1)) * length, arrives = b.slopeBefore.value_or(smooth(i)) * length;
    float x2 = x * x, x3 = x2 * x;
    return (2 * x3 - 3 * x2 + 1) * a.value + (x3 - 2 * x2 + x) * leaves + (3 * x2 - 2 * x3) * b.value +
           (x3 - x2) * arrives;
}

}  // namespace engine
