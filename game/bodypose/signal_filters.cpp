#include "game/bodypose/signal_filters.h"

#include <numbers>
#include <numeric>

namespace Durazi {

float MovingAverageFilter::Mean(const std::vector<float>& list) {
    return std::accumulate(list.begin(), list.end(), 0.f) / float(list.size());
}

float MovingAverageFilter::Median(std::vector<float>& list) {
    std::ranges::sort(list);
    const size_t middle = list.size() / 2;
    return list.size() % 2 ? list.at(middle) : (list.at(middle - 1) + list.at(middle)) / 2;
}

OneEuroFilter::OneEuroFilter(float minCutOff, float beta, float dCutOff)
    : minCutOff_(minCutOff),
      beta_(beta),
      dCutOff_(dCutOff),
      x_(ComputeAlpha(minCutOff), "lowpass"),
      dx_(ComputeAlpha(dCutOff), "lowpass") {}

float OneEuroFilter::ComputeAlpha(float cutoff) const {
    const double timeConstant = 1 / (2 * std::numbers::pi * cutoff);
    return float(1 / (1 + timeConstant * frequency_));
}

float OneEuroFilter::Filter(float x, std::optional<float> timestamp) {
    if (lastTime_ && timestamp && *timestamp != *lastTime_) frequency_ = 1 / (*timestamp - *lastTime_);
    lastTime_ = timestamp;

    dx_.alpha = ComputeAlpha(dCutOff_);
    const float speed = dx_.Filter(x_.LastX() ? (x - *x_.LastX()) * frequency_ : 0);
    x_.alpha = ComputeAlpha(minCutOff_ + beta_ * std::abs(speed));
    return x_.Filter(x);
}

}  // namespace Durazi
