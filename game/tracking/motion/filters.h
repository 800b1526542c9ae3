// Filters that take the jitter out of one tracked signal: one instance for each coordinate, fed sample by sample from
// one thread. The first sample passes unchanged. A filter is never reset: owners make a new one.
#pragma once
#include "engine/objects/geometry.h"

namespace Lumora {

class IFilter {
public:
    virtual ~IFilter() = default;
    virtual float Filter(float x, std::optional<float> timestamp = {}) = 0;  // seconds; only OneEuroFilter uses it
};

class IFilter2D {
public:
    virtual ~IFilter2D() = default;
    virtual engine::vec2 Filter(float x, float y, std::optional<float> timestamp = {}) = 0;
};

class SingleExponentialFilter : public IFilter {
public:
    // "predict" answers from the samples before this one; anything else is a plain low-pass filter.
    explicit SingleExponentialFilter(float alpha = 0.01f, std::string_view variant = "predict")
        : alpha(alpha), predicts_(variant == "predict") {}
    float Filter(float x, std::optional<float> timestamp = {}) override;

    // What a low-pass filter or a predicting one would answer now, without remembering it.
    float Lowpass(float x) const { return alpha * x + (1 - alpha) * lastEstimate_; }
    float Predict() const { return Lowpass(lastX_.value_or(lastEstimate_)); }

    float alpha;
    std::optional<float> LastX() const { return lastX_; }

private:
    bool predicts_;
    float lastEstimate_ = 0;
    std::optional<float> lastX_;
};

// A low-pass filter whose cutoff rises with speed: still hands don't tremble, fast ones don't lag.
class OneEuroFilter : public IFilter {
public:
    enum class Preset { Default, MoreSensitive, Custom };
    struct Settings {
        float minCutoff = 1, beta = 0.007f, dCutoff = 1;  // Hz, none, Hz
        bool operator==(const Settings&) const;           // NaN equals NaN
        void Fields(engine::FieldList& f) { FIELDS(f, minCutoff, beta, dCutoff); }
    };

    explicit OneEuroFilter(float minCutOff = 1, float beta = 0.007f, float dCutOff = 1)
        : OneEuroFilter(Settings{minCutOff, beta, dCutOff}) {}
    explicit OneEuroFilter(const Settings& settings);
    float Filter(float x, std::optional<float> timestamp = {}) override;

    const Settings& GetSettings() const { return settings_; }
    void SetDCutOff(float cutoff);

private:
    float ComputeAlpha(float cutoff) const;

    Settings settings_;
    float frequency_ = 25;  // Hz, estimated from the timestamps
    SingleExponentialFilter x_, dx_;
    std::optional<float> lastTime_;
};

namespace OneEuroFilterExtension {
std::optional<OneEuroFilter::Settings> GetSettings(OneEuroFilter::Preset preset);  // none for Custom
}

class DoubleExponentialFilter : public IFilter {
public:
    float Filter(float x, std::optional<float> timestamp = {}) override;

private:
    std::optional<float> lastEstimate_;
    float trend_ = 0;
};

// Double-exponential smoothing that looks one step ahead.
class DespFilter : public IFilter {
public:
    explicit DespFilter(float alpha) : alpha_(alpha) {}  // below 1
    float Filter(float x, std::optional<float> timestamp = {}) override;

private:
    float alpha_;
    std::optional<float> once_, twice_;  // the signal smoothed once and twice
};

class MovingAverageFilter : public IFilter {
public:
    explicit MovingAverageFilter(int window) : windowSize_(size_t(window)) {}  // at least 1
    float Filter(float x, std::optional<float> timestamp = {}) override;

private:
    std::vector<float> window_;  // oldest first
    size_t windowSize_;
};

// One filter for each coordinate.
template <class T>
class ComposedFilter2D : public IFilter2D {
public:
    ComposedFilter2D(T filterX, T filterY) : filterX_(std::move(filterX)), filterY_(std::move(filterY)) {}
    engine::vec2 Filter(float x, float y, std::optional<float> timestamp = {}) override {
        return {filterX_.Filter(x, timestamp), filterY_.Filter(y, timestamp)};
    }

private:
    T filterX_, filterY_;
};

}  // namespace Lumora
