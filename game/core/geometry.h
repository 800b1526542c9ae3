// Small functions on places, vectors, colours and rectangles.
#pragma once
#include "engine/objects/scene.h"

namespace engine {
class Camera;
}

namespace Durazi {

struct TransformExtension {
    static void SetLocalX(engine::Node& node, float x) { node.position.x = x; }
    static void SetLocalY(engine::Node& node, float y) { node.position.y = y; }
    static void SetLocalZ(engine::Node& node, float z) { node.position.z = z; }
    static void SetScaleX(engine::Node& node, float x) { node.scale.x = x; }
    static void SetScaleY(engine::Node& node, float y) { node.scale.y = y; }
    static void SetScaleZ(engine::Node& node, float z) { node.scale.z = z; }
    static void ResetToLocalIdentity(engine::Node& node) {
        node.position = node.rotation = engine::vec3(0);
        node.scale = engine::vec3(1);
    }
};

namespace Vector2Extension {
inline engine::vec2 SetX(engine::vec2 v, float x) {
    return {x, v.y};
}
inline engine::vec2 SetY(engine::vec2 v, float y) {
    return {v.x, y};
}
}  // namespace Vector2Extension

namespace ColorUtils {
inline engine::vec4 WithAlpha(engine::vec4 color, float alpha) {
    return {color.r, color.g, color.b, alpha};
}
}  // namespace ColorUtils

// The axes of a frame, as the world sees them. Only at right angles and of length 1 do both conversions undo
// each other.
struct Space3d {
    engine::vec3 xAxis, yAxis, zAxis;
};

namespace GeometryUtils {
engine::vec3 TransformFromWorldToLocal(engine::vec3 v, const Space3d& space);
engine::vec3 TransformFromLocalToWorld(engine::vec3 v, const Space3d& space);
}  // namespace GeometryUtils

namespace RectUtils {
// On the screen, in pixels: from where the camera sees its bottom left corner to its top right one. Of an element that
// is upside down, the size is negative.
engine::Rect GetScreenRect(const engine::Node& element, const engine::Camera& camera);
// Placed by the element's bottom left corner in the world, as large as its own rectangle times the scale.
engine::Rect GetWorldRect(const engine::Node& element, float canvasScale);
}  // namespace RectUtils

// The canvas of 812 by 375 units, fitted to the screen. On very narrow and very wide ones pages are smaller.
struct ScreenSizeManager {
    static float GetScaleFactor();  // pixels per unit
    static float GetFixedCanvasWidth();
    static float GetFixedCanvasHeight();
};

// Where a node stands, in the world and in its parent. Angles in degrees.
struct TransformData {
    engine::vec3 position{0}, eulerAngles{0}, localPosition{0}, localScale{0}, localEulerAngles{0};
    void LoadFromTransform(const engine::Node& node);
    void Fields(engine::FieldList& f);
};

}  // namespace Durazi
