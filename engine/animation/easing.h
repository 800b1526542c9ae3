// How a movement gets from 0 to 1: named easings, and curves that designers draw with keys.
#pragma once
#include <optional>

#include "engine/objects/fields.h"

namespace engine {

enum class Easing {
    Linear,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InExpo,
    OutExpo,
    InOutExpo,
    InBack,  // these swing a little beyond both ends
    OutBack,
    InOutBack,
    InElastic,
    OutElastic,
    InOutElastic,
    InBounce,
    OutBounce,
    InOutBounce
};
float Eased(Easing easing, float part);  // exactly 0 at 0 and 1 at 1

// A point of a curve. A slope that isn't given is smooth: towards the neighbours, and flat at a peak.
struct CurveKey {
    float time = 0, value = 0;
    std::optional<float> slopeBefore, slopeAfter;
    void Fields(FieldList& f) { FIELDS(f, time, value, slopeBefore, slopeAfter); }
};

// In a data file: `curve: [[0 0] [0.6 1.2] [1 1]]`. Keys ascend by time. Before the first and after the last key it
// stays level; without keys it is the straight line from 0 to 1.
struct Curve : std::vector<CurveKey> {
    using std::vector<CurveKey>::vector;
    float operator()(float time) const;
};
template <>
struct KindOf<Curve> : KindOf<std::vector<CurveKey>> {};

}  // namespace engine
