// Values that glide towards their newest target. Their owner advances them once a frame; others read or await `state`.
#pragma once
#include <limits>

#include "engine/async/operators.h"
#include "engine/objects/geometry.h"

namespace Lumora {

struct SmoothBoolState {
    bool current = false;  // the smoothed answer
    bool target = false;
    float floatValue = 0;  // from 0 to 1
};

// Switches only after its target has held long enough.
class SmoothBool {
public:
    SmoothBool(float defaultPositiveSmoothTime, float defaultNegativeSmoothTime, float rate, bool initialValue = false);
    // What is left out stays as it was: the last target, the time of the frame, the default times. Seconds.
    bool Update(std::optional<bool> newTarget = {}, std::optional<float> deltaTime = {},
                std::optional<float> positiveSmoothTime = {}, std::optional<float> negativeSmoothTime = {});
    void Set(bool value);
    const engine::Property<SmoothBoolState>& State() const { return state_; }

private:
    engine::Property<SmoothBoolState> state_;
    float rawFloatValue_ = 0, targetFloatValue_ = 0;
    float defaultPositiveSmoothTime_, defaultNegativeSmoothTime_;
    float rate_;  // share of the distance covered in a sixtieth of a second
};

template <class T>
struct SmoothDampState {
    std::optional<T> current, target;
    T currentVelocity{0};
};

// T: float, vec2 or vec3.
template <class T>
class SmoothDamp {
public:
    explicit SmoothDamp(float defaultSmoothTime, float maxSpeed = std::numeric_limits<float>::infinity(),
                        std::optional<T> initialValue = {});
    T Update(std::optional<T> newTarget = {}, std::optional<float> smoothTime = {},
             std::optional<float> deltaTime = {});
    void Set(std::optional<T> value) { state_.Set({value, value, T(0)}); }
    const engine::Property<SmoothDampState<T>>& State() const { return state_; }

protected:
    virtual T Aim(T, T target) const { return target; }

private:
    engine::Property<SmoothDampState<T>> state_;
    float defaultSmoothTime_, maxSpeed_;
};
using SmoothDampFloat = SmoothDamp<float>;
using SmoothDampVector2 = SmoothDamp<engine::vec2>;
using SmoothDampVector3 = SmoothDamp<engine::vec3>;

// Degrees; goes the short way round, so the value may leave 0 to 360.
class SmoothDampAngle : public SmoothDamp<float> {
public:
    using SmoothDamp::SmoothDamp;

private:
    float Aim(float current, float target) const override;
};

class SmoothDampRect {
public:
    explicit SmoothDampRect(float defaultSmoothTime, float maxSpeed = std::numeric_limits<float>::infinity(),
                            std::optional<engine::Rect> initialValue = {});
    engine::Rect Update(std::optional<engine::Rect> newTarget = {}, std::optional<float> smoothTime = {},
                        std::optional<float> deltaTime = {});
    void Set(std::optional<engine::Rect> value);

private:
    SmoothDampVector2 center_, size_;
};

}  // namespace Lumora
