/*
 * Changes a motion value step by step: each Transform takes a vector and returns the altered one,
 * ready for the next transformer. Most results follow from the input and the settings alone, but
 * DeadZone, CurveSmoothing and OneEuroFilterSmoothing remember earlier calls, so one object has to
 * see one stream of values in its order. The zone tests rest on Zone::Clamp, which Contains and
 * ClampZone both use. No Transform here looks at enabled; heeding it is left to the caller.
 */
#include "game/tracking/motion/value_transformers.h"

#include <glm/vector_relational.hpp>

// An explicit instantiation makes the compiler emit the template's members, static data included,
// though nothing else here names them. Each concrete transformer of the header has its line.
template struct engine::Registered<Lumora::Absolute>;
template struct engine::Registered<Lumora::Multiplier>;
template struct engine::Registered<Lumora::CurveMultiplier>;
template struct engine::Registered<Lumora::Offset>;
template struct engine::Registered<Lumora::Normalize>;
template struct engine::Registered<Lumora::Magnitude>;
template struct engine::Registered<Lumora::RemapAxis>;
template struct engine::Registered<Lumora::ClampZone>;
template struct engine::Registered<Lumora::DeadZone>;
template struct engine::Registered<Lumora::CurveSmoothing>;
template struct engine::Registered<Lumora::OneEuroFilterSmoothing>;

namespace Lumora {

using engine::vec2, engine::vec3;

// Compares the squared distance, so points less than about 0.00001 apart count as equal. Contains
// needs this slack, as clamping can shift a point by a rounding error.
static bool Same(vec2 a, vec2 b) {
    return glm::dot(a - b, a - b) < 9.9999994e-11f;
}

template <class V>
static V Direction(const V& v) {  // 0 of what is too short to have one
    const float length = glm::length(v);
    return length > 0.00001f ? v / length : V(0);
}

float Axis3::GetAxisValue(const vec3& value, Axis axis) {
    // Axis starts at X = 1, so the check comes before the index is formed: X reads component 0, Z
    // component 2, and a 0 from bad data would read component -1.
    if (axis < Axis::X || axis > Axis::Z)
        throw std::out_of_range("axis: there is no axis " + std::to_string(int(axis)));
    return value[int(axis) - 1];
}

// ---- Zones ----

// A range may be the wrong way round: then what lies below its start counts as that.
static vec2 ClampToBox(vec2 p, vec2 min, vec2 max) {
    // The lower limit is tested first and std::clamp is avoided, since that is undefined when low
    // exceeds high. With low 1 and high -1, a 0 becomes 1 and a 3 becomes -1.
    auto clamp = [](float value, float low, float high) { return value < low ? low : std::min(value, high); };
    return {clamp(p.x, min.x, max.x), clamp(p.y, min.y, max.y)};
}

static vec2 ClampToCircle(vec2 p, vec2 center, float radius) {
    const vec2 way = p - center;
    // A point inside comes back untouched; one outside moves along the ray from the centre to the
    // rim.
    return glm::length(way) <= radius ? p : center + Direction(way) * radius;
}

vec2 Zone::Clamp(vec2 point) const {
    if (shape == ZoneShape::None) return ClampToBox(point, minValue, maxValue);
    if (shape == ZoneShape::Circle) return ClampToCircle(point, zoneCenter, zoneRadius);
    if (shape != ZoneShape::Rectangle && shape != ZoneShape::RoundedRectangle)
        throw std::out_of_range("shape: there is no shape " + std::to_string(int(shape)));

    // Both rectangle shapes are cut to the box first; rounding then works on a point that is
    // already within it.
    const vec2 inBox = ClampToBox(point, zoneCenter - zoneSize / 2.f, zoneCenter + zoneSize / 2.f);
    if (shape == ZoneShape::Rectangle) return inBox;
    // The point lies in the square of a corner when it is beyond that corner of the inner box on both axes.
    for (const vec2 side : {vec2(-1, -1), vec2(-1, 1), vec2(1, -1), vec2(1, 1)}) {
        // Multiplying by side makes outwards positive at every corner. With size (4, 2), centre 0
        // and cornerRadius 0.5, the point (5, 5) is cut to (2, 1); the corner is (1.5, 0.5),
        // beyond is (0.5, 0.5), and the circle gives about (1.85, 0.85).
        const vec2 corner = zoneCenter + side * (zoneSize / 2.f - cornerRadius), beyond = (inBox - corner) * side;
        if (glm::all(glm::greaterThanEqual(beyond, vec2(0)))) return ClampToCircle(inBox, corner, cornerRadius);
    }
    return inBox;
}

bool Zone::Contains(vec2 point) const {
    // A point is inside when clamping leaves it where it is, so a new shape needs only a branch in
    // Clamp to work here too.
    return Same(Clamp(point), point);
}

vec2 Zone::GetCenter() const {
    return shape == ZoneShape::None ? (minValue + maxValue) / 2.f : zoneCenter;
}

// ---- Transformers ----

void ValueTransformer::Fields(engine::FieldList& f) {
    FIELDS(f, enabled);
}

vec3 Absolute::Transform(vec3 v, float, UpdateMode) {
    return glm::abs(v);
}

void Multiplier::Fields(engine::FieldList& f) {
    // The base comes first in each override, so enabled stays a field of every transformer.
    ValueTransformer::Fields(f);
    FIELDS(f, multiplier);
}

void CurveMultiplier::Fields(engine::FieldList& f) {
    ValueTransformer::Fields(f);
    FIELDS(f, x, y, z);
}

vec3 CurveMultiplier::Transform(vec3 v, float, UpdateMode) {
    auto bend = [](const ZuziviCurve& axisCurve, float value, float end) {
        // The curve gets only the magnitude, and the sign is put back afterwards, so -0.2 bends to
        // the exact opposite of 0.2.
        return (value < 0 ? -1.f : 1.f) * axisCurve.Remap(std::abs(value), 0, end, 0.f, end);
    };
    return {bend(x, v.x, 0.8889f), bend(y, v.y, 0.5f), bend(z, v.z, 0.5f)};
}

void Offset::Fields(engine::FieldList& f) {
    ValueTransformer::Fields(f);
    FIELDS(f, offset);
}

vec3 Normalize::Transform(vec3 v, float, UpdateMode) {
    return Direction(v);
}

void Magnitude::Fields(engine::FieldList& f) {
    ValueTransformer::Fields(f);
    FIELDS(f, applicationVector);
}

vec3 Magnitude::Transform(vec3 v, float, UpdateMode) {
    if (Same(applicationVector, vec2(0))) return vec3(0);
    // The sign comes from x and y alone, the length from all three components, and it is the whole
    // length, not a projection. With applicationVector (0, 2), the value (3, -4, 0) has the dot
    // product -8 and becomes (0, -5, 0). At a right angle the sign is positive.
    const float sign = glm::dot(vec2(v), applicationVector) < 0 ? -1 : 1;
    return {Direction(applicationVector) * glm::length(v) * sign, 0};
}

void RemapAxis::Fields(engine::FieldList& f) {
    ValueTransformer::Fields(f);
    FIELDS(f, remapTo);
}

vec3 RemapAxis::Transform(vec3 v, float, UpdateMode) {
    // All three reads use the unchanged input, so axes can be swapped, and one axis may feed
    // several.
    return {Axis3::GetAxisValue(v, remapTo.x), Axis3::GetAxisValue(v, remapTo.y), Axis3::GetAxisValue(v, remapTo.z)};
}

void ClampZone::Fields(engine::FieldList& f) {
    ValueTransformer::Fields(f);
    FIELDS(f, clampZone);
}

void DeadZone::Fields(engine::FieldList& f) {
    ValueTransformer::Fields(f);
    FIELDS(f, deadZone, deadZoneBehavior);
}

vec3 DeadZone::Transform(vec3 v, float, UpdateMode) {
    // Only x and y decide whether the value is in the zone. With Ignore, a first value inside
    // passes as it is, there being nothing to hold yet; snapping also sets z to 0.
    if (deadZone.Contains(v)) {
        if (deadZoneBehavior == DeadZoneBehavior::Ignore)
            v = lastValue_.value_or(v);
        else if (deadZoneBehavior == DeadZoneBehavior::SnapToCenter)
            v = vec3(deadZone.GetCenter(), 0);
        else
            throw std::out_of_range("deadZoneBehavior: there is no behaviour " + std::to_string(int(deadZoneBehavior)));
    }
    // Stores the answer, not the input. With a circle of radius 1 around 0, (2, 0, 0) followed by
    // (0.5, 0, 0) answers (2, 0, 0) again, until a value leaves the zone.
    lastValue_ = v;
    return v;
}

void CurveSmoothing::Fields(engine::FieldList& f) {
    ValueTransformer::Fields(f);
    FIELDS(f, curve, applyToAxis);
}

vec3 CurveSmoothing::Transform(vec3 v, float, UpdateMode updateMode) {
    // The first value passes unsmoothed, as there is nothing to start from.
    if (lastValue_) {
        vec3 smoothed;
        for (int i = 0; i < 3; ++i) smoothed[i] = curve.Compute((*lastValue_)[i], v[i], updateMode);
        v = applyToAxis.Pick(smoothed, v);
    }
    // Keeps the smoothed result, so the next call goes on from where this one ended.
    lastValue_ = v;
    return v;
}

void OneEuroFilterSmoothing::Fields(engine::FieldList& f) {
    ValueTransformer::Fields(f);
    FIELDS(f, minCutoff, beta, dCutoff, applyToAxis, timeScaleIndependent);
}

vec3 OneEuroFilterSmoothing::Transform(vec3 v, float, UpdateMode updateMode) {
    // Read once, so that the filters of all axes see the same moment.
    const float time = GetTimestamp(updateMode, timeScaleIndependent);
    if (applyToAxis.x) v.x = GetFilter(Axis::X).Filter(v.x, time);
    if (applyToAxis.y) v.y = GetFilter(Axis::Y).Filter(v.y, time);
    if (applyToAxis.z) v.z = GetFilter(Axis::Z).Filter(v.z, time);
    return v;
}

OneEuroFilter& OneEuroFilterSmoothing::GetFilter(Axis axis) {
    auto found = filters_.find(axis);
    // Changed settings replace the filter, whose history is then lost. Each axis is checked when
    // it is next used.
    if (found == filters_.end() || !(found->second.GetSettings() == LatestSettings()))
        found = filters_.insert_or_assign(axis, OneEuroFilter(LatestSettings())).first;
    return found->second;
}

float OneEuroFilterSmoothing::GetTimestamp(UpdateMode mode, bool timeScaleIndependent) {
    const engine::FrameLoop& frames = engine::Frames();
    switch (mode) {
        case UpdateMode::FrameStep:
        case UpdateMode::LateFrameStep:
            return float(timeScaleIndependent ? frames.UnscaledTime() : frames.Time());
        case UpdateMode::FixedStep:
            if (!timeScaleIndependent) return float(frames.FixedTime());
            // Fixed time has no unscaled twin here, so its lag behind the frame time is turned
            // into unscaled seconds and taken off. With unscaled time 20, time 10, fixed time 9.99
            // and timeScale 0.5, the lag of 0.01 becomes 0.02 and the result is 19.98.
            return float(frames.UnscaledTime() - (frames.Time() - frames.FixedTime()) / frames.timeScale);
    }
    throw std::logic_error("not implemented: update mode " + std::to_string(int(mode)));
}

}  // namespace Lumora
