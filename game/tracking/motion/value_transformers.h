// What a motion node's value goes through on its way to the scene, and the zones that some of it is told in:
//     valueTransformers: [ { Multiplier { multiplier: [10 10 1] } }
//                          { DeadZone { deadZone: { shape: Circle  zoneRadius: 1 } } } ]
// Each controller has its own, since some remember what went through them.
#pragma once
#include "game/tracking/motion/filters.h"
#include "game/tracking/motion/motion_tween.h"

namespace Lumora {

enum class Axis { X = 1, Y, Z };
struct Axis3 {
    Axis x = Axis::X, y = Axis::Y, z = Axis::Z;
    void Fields(engine::FieldList& f) { FIELDS(f, x, y, z); }
    static float GetAxisValue(const engine::vec3& value, Axis axis);
};
struct AxisFlags {
    bool x = true, y = true, z = true;
    void Fields(engine::FieldList& f) { FIELDS(f, x, y, z); }
    // The components of `value` whose flags are set; the others stay as in `otherwise`.
    engine::vec3 Pick(const engine::vec3& value, const engine::vec3& otherwise) const {
        return {x ? value.x : otherwise.x, y ? value.y : otherwise.y, z ? value.z : otherwise.z};
    }
};

struct Zone {
    enum class ZoneShape { None, Rectangle, Circle, RoundedRectangle };
    ZoneShape shape = ZoneShape::None;        // None: from minValue to maxValue
    engine::vec2 minValue{-1}, maxValue{1};   // of None only
    engine::vec2 zoneSize{0}, zoneCenter{0};  // of the others
    float zoneRadius = 0, cornerRadius = 0;   // of the circle, and of the rounded corners
    void Fields(engine::FieldList& f) {
        FIELDS(f, shape, minValue, maxValue, zoneSize, zoneCenter, zoneRadius, cornerRadius);
    }

    engine::vec2 Clamp(engine::vec2 point) const;  // the nearest point in the zone
    bool Contains(engine::vec2 point) const;
    engine::vec2 GetCenter() const;
};

class ValueTransformer : public engine::Object {
public:
    void Fields(engine::FieldList&) override;
    bool enabled = true;
    virtual engine::vec3 Transform(engine::vec3 inputValue, float poseScale, UpdateMode updateMode) = 0;
};

class Absolute final : public ValueTransformer {
    engine::vec3 Transform(engine::vec3 inputValue, float, UpdateMode) override;
};

class Multiplier final : public ValueTransformer {
public:
    void Fields(engine::FieldList&) override;
    engine::vec3 multiplier{1};
    engine::vec3 Transform(engine::vec3 inputValue, float, UpdateMode) override { return inputValue * multiplier; }
};

// Bends each axis by a curve of its own, alike on both sides of 0. The ends of a normalised picture stay where they
// are.
class CurveMultiplier final : public ValueTransformer {
public:
    void Fields(engine::FieldList&) override;
    ZuziviCurve x, y, z;
    engine::vec3 Transform(engine::vec3 inputValue, float, UpdateMode) override;
};

class Offset final : public ValueTransformer {
public:
    void Fields(engine::FieldList&) override;
    engine::vec3 offset{0};
    engine::vec3 Transform(engine::vec3 inputValue, float, UpdateMode) override { return inputValue + offset; }
};

class Normalize final : public ValueTransformer {
    engine::vec3 Transform(engine::vec3 inputValue, float, UpdateMode) override;
};

// The length of the value along one direction; negative when the value points the other way.
class Magnitude final : public ValueTransformer {
public:
    void Fields(engine::FieldList&) override;
    engine::vec2 applicationVector{0};
    engine::vec3 Transform(engine::vec3 inputValue, float, UpdateMode) override;
};

class RemapAxis final : public ValueTransformer {
public:
    void Fields(engine::FieldList&) override;
    Axis3 remapTo;
    engine::vec3 Transform(engine::vec3 inputValue, float, UpdateMode) override;
};

class ClampZone final : public ValueTransformer {
public:
    void Fields(engine::FieldList&) override;
    Zone clampZone;
    engine::vec3 Transform(engine::vec3 inputValue, float, UpdateMode) override {
        return {clampZone.Clamp(inputValue), 0};
    }
};

// In the zone small movements don't count: the value stays what it was, or snaps to the middle.
class DeadZone final : public ValueTransformer {
public:
    enum class DeadZoneBehavior { SnapToCenter = 0, Ignore = 2 };
    void Fields(engine::FieldList&) override;
    Zone deadZone;
    DeadZoneBehavior deadZoneBehavior = DeadZoneBehavior::Ignore;
    engine::vec3 Transform(engine::vec3 inputValue, float, UpdateMode) override;
    const std::optional<engine::vec3>& LastValue() const { return lastValue_; }

private:
    std::optional<engine::vec3> lastValue_;  // what it answered
};

class CurveSmoothing final : public ValueTransformer {
public:
    void Fields(engine::FieldList&) override;
    ValueSmoother curve;
    AxisFlags applyToAxis;
    engine::vec3 Transform(engine::vec3 inputValue, float, UpdateMode updateMode) override;
    const std::optional<engine::vec3>& LastValue() const { return lastValue_; }

private:
    std::optional<engine::vec3> lastValue_;
};

class OneEuroFilterSmoothing final : public ValueTransformer {
public:
    void Fields(engine::FieldList&) override;
    float minCutoff = 1, beta = 7, dCutoff = 1;
    AxisFlags applyToAxis;
    bool timeScaleIndependent = false;
    engine::vec3 Transform(engine::vec3 inputValue, float, UpdateMode updateMode) override;

    OneEuroFilter::Settings LatestSettings() const { return {minCutoff, beta, dCutoff}; }
    OneEuroFilter& GetFilter(Axis axis);                                    // a new one when the settings have changed
    static float GetTimestamp(UpdateMode mode, bool timeScaleIndependent);  // seconds

private:
    std::map<Axis, OneEuroFilter> filters_;
};

}  // namespace Lumora
