#include "game/core/geometry.h"

#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

namespace Durazi {

using namespace engine;

void TransformExtension::SetLocalX(Node& node, float x) {
    node.position.x = x;
}
void TransformExtension::SetLocalY(Node& node, float y) {
    node.position.y = y;
}
void TransformExtension::SetLocalZ(Node& node, float z) {
    node.position.z = z;
}
void TransformExtension::SetScaleX(Node& node, float x) {
    node.scale.x = x;
}
void TransformExtension::SetScaleY(Node& node, float y) {
    node.scale.y = y;
}
void TransformExtension::SetScaleZ(Node& node, float z) {
    node.scale.z = z;
}
void TransformExtension::ResetToLocalIdentity(Node& node) {
    node.position = node.rotation = vec3(0);
    node.scale = vec3(1);
}

vec3 GeometryUtils::TransformFromWorldToLocal(vec3 v, const Space3d& s) {
    return {dot(v, s.xAxis), dot(v, s.yAxis), dot(v, s.zAxis)};
}
vec3 GeometryUtils::TransformFromLocalToWorld(vec3 v, const Space3d& s) {
    return v.x * s.xAxis + v.y * s.yAxis + v.z * s.zAxis;
}

Rect RectUtils::GetWorldRect(const Node& element, float canvasScale) {
    Rect own = element.Area();
    vec2 corner = element.ToWorld() * vec4(own.min, 0, 1);
    return {corner, corner + own.Size() * canvasScale};
}

// The inverse of how nodes turn: around y, then x, then z.
static vec3 AnglesOf(const mat4& m) {
    vec3 x = normalize(vec3(m[0])), y = normalize(vec3(m[1])), z = normalize(vec3(m[2]));
    bool upright = std::abs(z.y) < 0.99999f;  // looking straight up or down, y and z turn around the same axis
    return degrees(vec3(std::asin(std::clamp(-z.y, -1.f, 1.f)), upright ? std::atan2(z.x, z.z) : std::atan2(-x.z, x.x),
                        upright ? std::atan2(x.y, y.y) : 0));
}

void TransformData::LoadFromTransform(const Node& node) {
    mat4 world = node.ToWorld();
    position = world[3];
    eulerAngles = AnglesOf(world);
    localPosition = node.position;
    localScale = node.scale;
    localEulerAngles = node.rotation;
}
void TransformData::Fields(FieldList& f) {
    FIELDS(f, position, eulerAngles, localPosition, localScale, localEulerAngles);
}

}  // namespace Durazi
