/*
 * Writes the value that comes out of a controller's transformer chain into a scene node, or raises
 * it as text. The node's present value goes into applyToAxis.Pick along with the new one, so axes
 * can be left alone. Without a target object nothing happens. Whether a destination is enabled is
 * not checked here but by the caller.
 */
#include "game/tracking/motion/value_destinations.h"

#include "engine/ui/canvas.h"
#include "game/tracking/numeric.h"

template struct engine::Registered<Lumora::PositionDestination>;
template struct engine::Registered<Lumora::RotationDestination>;
template struct engine::Registered<Lumora::ScaleDestination>;
template struct engine::Registered<Lumora::UiRectPivotDestination>;
template struct engine::Registered<Lumora::UiRectAnchorDestination>;
template struct engine::Registered<Lumora::DebugDestination>;

namespace Lumora {

using engine::vec2, engine::vec3;

// Begins with the node itself, so one that carries the canvas counts too.
static bool IsOnCanvas(const engine::Node& node) {
    for (const engine::Node* above = &node; above; above = above->Parent())
        if (above->Get<engine::Canvas>()) return true;
    return false;
}

void ValueDestination::Fields(engine::FieldList& f) {
    FIELDS(f, enabled);
}

void ObjectDestination::Fields(engine::FieldList& f) {
    ValueDestination::Fields(f);
    FIELDS(f, targetObject, applyToAxis);
}

void PositionDestination::ApplyValue(vec3 value) {
    if (!targetObject) return;
    // On a canvas the node keeps its own depth, whatever applyToAxis says about z.
    if (IsOnCanvas(*targetObject)) value.z = targetObject->position.z;
    targetObject->position = applyToAxis.Pick(value, targetObject->position);
}

void RotationDestination::Fields(engine::FieldList& f) {
    ObjectDestination::Fields(f);
    FIELDS(f, rotationMode, referenceRadius, forthMode, naturalMode);
}

void RotationDestination::ApplyValue(vec3 value) {
    if (!targetObject) return;
    const vec3 current = targetObject->LocalEuler();
    vec3 angles = value;
    if (rotationMode == OutputRotationMode::ProjectToSphere) {
        // Takes x and y as a point on a sphere around the node and works out its depth; the
        // incoming z is unused. With radius 1, x 0.6 and y 0, the depth is sqrt(0.64) = 0.8, a
        // turn of about 37 degrees from straight ahead. Outside the sphere there is no such point,
        // and the rotation stays as it was.
        const float square = referenceRadius * referenceRadius - value.x * value.x - value.y * value.y;
        if (square < 0) return;  // outside the sphere
        const float forth = forthMode ? 1 : -1;
        angles = engine::EulerFromRotation(
            engine::quat(vec3(0, 0, forth), vec3(value.x, value.y, forth * std::sqrt(square))));
    } else if (rotationMode != OutputRotationMode::EulerAngles) {
        throw std::out_of_range("rotationMode: there is no mode " + std::to_string(int(rotationMode)));
    }
    // Makes sideways input turn the node about its vertical axis. The swap comes before Pick, so
    // applyToAxis refers to the axes of the final rotation.
    if (naturalMode) std::swap(angles.x, angles.y);
    targetObject->rotation = applyToAxis.Pick(angles, current);
}

void ScaleDestination::ApplyValue(vec3 value) {
    if (targetObject) targetObject->scale = applyToAxis.Pick(value, targetObject->scale);
}

void UiRectPivotDestination::ApplyValue(vec3 value) {
    if (targetObject && IsOnCanvas(*targetObject))
        targetObject->pivot = applyToAxis.Pick(value, vec3(targetObject->pivot, 0));
}

void UiRectAnchorDestination::ApplyValue(vec3 value) {
    if (!targetObject || !IsOnCanvas(*targetObject)) return;
    // Both anchors get the same value on the chosen axes, which closes any stretch between them
    // there.
    for (vec2* anchor : {&targetObject->anchorMin, &targetObject->anchorMax})
        *anchor = applyToAxis.Pick(value, vec3(*anchor, 0));
}

void DebugDestination::Fields(engine::FieldList& f) {
    ValueDestination::Fields(f);
    FIELDS(f, destinationType, decimalPlaces);
}

void DebugDestination::ApplyValue(vec3 value) {
    SetText.Raise(BasicUtils::ToString(value, decimalPlaces));
}

}  // namespace Lumora
