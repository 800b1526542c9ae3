// Change the triangles of the graphic beside them: slanted sides, gradients over its rectangle.
#pragma once
#include "engine/ui/graphic.h"

namespace Halix::GDUIKit {

using namespace engine;

// Slants the left and the right side of a graphic: going up, they lean to the right.
class ShearedMeshGeometry final : public Component, public MeshModifier {
public:
    float slantDegree = 10;  // from the vertical
    bool slantLeft = false, slantRight = false;
    float leftEdgeAnchor = .5f, rightEdgeAnchor = .5f;  // what stays in place: 0 the lower end, 1 the upper one
    bool preserveSpriteCoordinates = false;             // spreads the picture along each row anew
    void Fields(FieldList&) override;
    void ModifyMesh(Mesh&) override;
};

// Multiplies the colours of a graphic by a gradient between the corners of its rectangle.
class SimpleGradientModifier final : public Component, public MeshModifier {
public:
    enum class GradientType { Vertical, Horizontal, Slash, BackSlash, FourCorner };
    GradientType gradientType = GradientType::Vertical;
    // Bottom left, top left, bottom right, top right. A gradient of two colours leads from color00 to color11, and a
    // BackSlash from color01 to color10.
    vec4 color00{1}, color01{1}, color10{1}, color11{1};
    void Fields(FieldList&) override;
    void ModifyMesh(Mesh&) override;

    void SetVerticalGradient(vec4 bottom, vec4 top) { Set(GradientType::Vertical, bottom, top); }
    void SetHorizontalGradient(vec4 left, vec4 right) { Set(GradientType::Horizontal, left, right); }
    void SetSlashGradient(vec4 bottomLeft, vec4 topRight) { Set(GradientType::Slash, bottomLeft, topRight); }
    void SetBackSlashColor(vec4 bottomRight, vec4 topLeft) { Set(GradientType::BackSlash, topLeft, bottomRight); }
    void SetFourCornerGradient(vec4 bottomLeftColor, vec4 bottomRightColor, vec4 topLeftColor, vec4 topRightColor);

private:
    void Set(GradientType, vec4 from, vec4 to);
};

}  // namespace Halix::GDUIKit
