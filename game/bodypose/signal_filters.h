// The filters of the game's own pose stages. They differ from the tracking library's in the 1-euro filter, which also
// adapts to the rate at which samples come when it smooths their speed.
#pragma once
#include "game/tracking/motion/kalman_filter.h"

namespace Durazi {

using Lumora::ComposedFilter2D;
using Lumora::DoubleExponentialFilter;
using Lumora::IFilter;
using Lumora::IFilter2D;
using Lumora::SingleExponentialFilter;
using Lumora::WrappedKalmanFilter2D;

class MovingAverageFilter final : public Lumora::MovingAverageFilter {
public:
    using Lumora::MovingAverageFilter::MovingAverageFilter;
    static float Mean(const std::vector<float>& list);
    static float Median(std::vector<float>& list);  // sorts the list
};

class OneEuroFilter final : public IFilter {
public:
    OneEuroFilter(float minCutOff, float beta, float dCutOff);
    float Filter(float x, std::optional<float> timestamp = {}) override;  // seconds

private:
    float ComputeAlpha(float cutoff) const;

    float frequency_ = 25;  // Hz, until timestamps tell
    float minCutOff_, beta_, dCutOff_;
    SingleExponentialFilter x_, dx_;
    std::optional<float> lastTime_;
};

}  // namespace Durazi
