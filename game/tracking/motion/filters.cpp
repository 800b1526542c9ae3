/*
 * Smooths a signal by mixing each new sample with what is remembered of earlier ones.
 * OneEuroFilter chains two exponential filters: one smooths the speed, which then sets how
 * strongly the other smooths the value. The other filters use fixed factors or a plain window.
 */
#include "game/tracking/motion/filters.h"

#include <limits>
#include <numbers>
#include <numeric>

namespace Lumora {

float SingleExponentialFilter::Filter(float x, std::optional<float>) {
    lastEstimate_ = !lastX_ ? x : predicts_ ? Predict() : Lowpass(x);
    // Stored last, because Predict needs the sample before this one: with alpha 0.5, the samples
    // 0, 10, 10 give 0, 0, 5.
    lastX_ = x;
    return lastEstimate_;
}

bool OneEuroFilter::Settings::operator==(const Settings& other) const {
    auto same = [](float a, float b) { return a == b || (std::isnan(a) && std::isnan(b)); };
    return same(minCutoff, other.minCutoff) && same(beta, other.beta) && same(dCutoff, other.dCutoff);
}

OneEuroFilter::OneEuroFilter(const Settings& settings)
    : settings_(settings),
      x_(ComputeAlpha(settings.minCutoff), "lowpass"),
      dx_(ComputeAlpha(settings.dCutoff), "lowpass") {}

float OneEuroFilter::ComputeAlpha(float cutoff) const {
    float interval = 1 / frequency_;
    double timeConstant = 1 / (2 * std::numbers::pi * cutoff);
    // A cutoff of 1 at 25 Hz gives 1 / (1 + 0.159 / 0.04), about 0.2; a higher cutoff brings alpha
    // nearer to 1, which smooths less.
    return float(1 / (1 + timeConstant / interval));
}

void OneEuroFilter::SetDCutOff(float cutoff) {
    settings_.dCutoff = cutoff;
    dx_.alpha = ComputeAlpha(cutoff);
}

float OneEuroFilter::Filter(float x, std::optional<float> timestamp) {
    // A missing, equal or earlier timestamp keeps the old frequency instead of dividing by zero or
    // turning it negative.
    if (lastTime_ && timestamp && *timestamp - *lastTime_ > std::numeric_limits<float>::denorm_min())
        frequency_ = 1 / (*timestamp - *lastTime_);
    lastTime_ = timestamp;

    // Must run before x_.Filter, which replaces LastX with x and would make the speed 0.
    float speed = dx_.Filter(x_.LastX() ? (x - *x_.LastX()) * frequency_ : 0);
    x_.alpha = ComputeAlpha(settings_.minCutoff + settings_.beta * std::abs(speed));
    return x_.Filter(x);
}

std::optional<OneEuroFilter::Settings> OneEuroFilterExtension::GetSettings(OneEuroFilter::Preset preset) {
    switch (preset) {
        case OneEuroFilter::Preset::Default:
            return OneEuroFilter::Settings{1, 7, 1};
        case OneEuroFilter::Preset::MoreSensitive:
            return OneEuroFilter::Settings{1, 70, 1};
        case OneEuroFilter::Preset::Custom:
            return {};
    }
    throw std::logic_error("not implemented: filter preset " + std::to_string(int(preset)));
}

float DoubleExponentialFilter::Filter(float x, std::optional<float>) {
    constexpr float alpha = 0.01f, gamma = 0.01f;
    if (!lastEstimate_) return *(lastEstimate_ = x);
    float estimate = alpha * x + (1 - alpha) * (*lastEstimate_ + trend_);
    // Needs the old estimate, so the new one is stored afterwards.
    trend_ = gamma * (estimate - *lastEstimate_) + (1 - gamma) * trend_;
    return *(lastEstimate_ = estimate);
}

float DespFilter::Filter(float x, std::optional<float>) {
    constexpr float tau = 1;
    float once = once_ ? alpha_ * x + (1 - alpha_) * *once_ : x;
    float twice = twice_ ? alpha_ * once + (1 - alpha_) * *twice_ : once;
    once_ = once, twice_ = twice;
    float ahead = alpha_ * tau / (1 - alpha_);
    // With alpha 0.5, ahead is 1; samples 0 and 10 give once 5 and twice 2.5, so the answer is 15
    // - 5 = 10.
    return float(double(ahead + 2) * once - double((ahead + 1) * twice));
}

float MovingAverageFilter::Filter(float x, std::optional<float>) {
    // Until the window is full, the average is over the samples so far.
    if (window_.size() == windowSize_) window_.erase(window_.begin());
    window_.push_back(x);
    return std::accumulate(window_.begin(), window_.end(), 0.f) / float(window_.size());
}

}  // namespace Lumora
