// Where the value of a motion node goes: the place, rotation or size of an object. Without that object nothing happens.
#pragma once
#include "game/tracking/motion/value_transformers.h"

namespace Lumora {

enum class DestinationType { None, Position, Rotation, Scale, UiRectPivot, UiRectAnchor, Debug };
enum class OutputRotationMode { EulerAngles, ProjectToSphere };

class ValueDestination : public engine::Object {
public:
    void Fields(engine::FieldList&) override;
    bool enabled = true;
    virtual DestinationType GetType() const = 0;
    virtual void ApplyValue(engine::vec3 value) = 0;
};

class ObjectDestination : public ValueDestination {
public:
    void Fields(engine::FieldList&) override;
    engine::Ref<engine::Node> targetObject;
    AxisFlags applyToAxis;  // the others keep their value
};

class PositionDestination final : public ObjectDestination {
public:
    DestinationType GetType() const override { return DestinationType::Position; }
    void ApplyValue(engine::vec3 value) override;  // of an object on a canvas x and y only
};

class RotationDestination final : public ObjectDestination {
public:
    void Fields(engine::FieldList&) override;
    OutputRotationMode rotationMode = OutputRotationMode::EulerAngles;
    float referenceRadius = 0;  // of the sphere around the object, at whose surface it then looks
    bool forthMode = false;     // it looks forwards, instead of back at the viewer
    bool naturalMode = true;    // what moves to the side turns it around its vertical axis
    DestinationType GetType() const override { return DestinationType::Rotation; }
    void ApplyValue(engine::vec3 value) override;
};

class ScaleDestination final : public ObjectDestination {
public:
    DestinationType GetType() const override { return DestinationType::Scale; }
    void ApplyValue(engine::vec3 value) override;
};

// These two are for objects on a canvas.
class UiRectPivotDestination final : public ObjectDestination {
public:
    DestinationType GetType() const override { return DestinationType::UiRectPivot; }
    void ApplyValue(engine::vec3 value) override;
};
class UiRectAnchorDestination final : public ObjectDestination {
public:
    DestinationType GetType() const override { return DestinationType::UiRectAnchor; }
    void ApplyValue(engine::vec3 value) override;
};

class DebugDestination final : public ValueDestination {
public:
    void Fields(engine::FieldList&) override;
    DestinationType destinationType = DestinationType::None;
    int decimalPlaces = 2;
    engine::Event<const std::string&> SetText;
    DestinationType GetType() const override { return destinationType; }
    void ApplyValue(engine::vec3 value) override;
};

}  // namespace Lumora
