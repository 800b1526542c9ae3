/*
 * Converts vectors and rectangles between frames of reference, and works out how the canvas fits
 * the screen. The fixed width and height both derive from the one scale factor, so they always
 * describe the same canvas.
 */
#include "game/core/geometry.h"

#include <glm/common.hpp>
#include <glm/exponential.hpp>
#include <glm/geometric.hpp>

#include "engine/ui/canvas.h"

namespace Durazi {

using namespace engine;

vec3 GeometryUtils::TransformFromWorldToLocal(vec3 v, const Space3d& s) {
    // Each product is the length of v along one axis. Space3d has no origin, so this turns
    // directions and does not move places.
    return {dot(v, s.xAxis), dot(v, s.yAxis), dot(v, s.zAxis)};
}
vec3 GeometryUtils::TransformFromLocalToWorld(vec3 v, const Space3d& s) {
    return v.x * s.xAxis + v.y * s.yAxis + v.z * s.zAxis;
}

Rect RectUtils::GetScreenRect(const Node& element, const Camera& camera) {
    Rect own = element.Area();
    mat4 world = element.ToWorld();
    return {camera.WorldToScreen(world * vec4(own.min, 0, 1)), camera.WorldToScreen(world * vec4(own.max, 0, 1))};
}
Rect RectUtils::GetWorldRect(const Node& element, float canvasScale) {
    Rect own = element.Area();
    vec2 corner = element.ToWorld() * vec4(own.min, 0, 1);
    // Only the corner goes through the node's matrix. The size does not, so a rotation or scale of
    // the node leaves it as it is.
    return {corner, corner + own.Size() * canvasScale};
}

float ScreenSizeManager::GetScaleFactor() {
    // Mixing logarithms weighs the ratios as factors. At 1624 by 375 they are 2 and 1, the
    // logarithms 1 and 0, the mix 0.45 and the scale about 1.37.
    const vec2 ratio = glm::log2(ScreenSize() / vec2(812, 375));
    return std::exp2(glm::mix(ratio.x, ratio.y, .55f));
}
float ScreenSizeManager::GetFixedCanvasWidth() {
    return ScreenSize().x / GetScaleFactor();
}
float ScreenSizeManager::GetFixedCanvasHeight() {
    return ScreenSize().y / GetScaleFactor();
}

void TransformData::LoadFromTransform(const Node& node) {
    position = node.WorldPosition();
    eulerAngles = EulerFromRotation(node.WorldRotation());
    localPosition = node.position;
    localScale = node.scale;
    localEulerAngles = node.rotation;
}
void TransformData::Fields(FieldList& f) {
    FIELDS(f, position, eulerAngles, localPosition, localScale, localEulerAngles);
}

}  // namespace Durazi
