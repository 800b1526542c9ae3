#include "game/ui/shapes/mesh_modifiers.h"

#include <glm/trigonometric.hpp>

template struct engine::Registered<Halix::GDUIKit::ShearedMeshGeometry>;
template struct engine::Registered<Halix::GDUIKit::SimpleGradientModifier>;

namespace Halix::GDUIKit {
namespace {

float PartBetween(float from, float to, float value) {
    return from == to ? 0 : glm::clamp((value - from) / (to - from), 0.f, 1.f);
}

// How the picture lies in the vertices of one height: where along the row it begins and ends, and with which of its
// own places.
struct Row {
    float minXRatio, minXU, maxXRatio, maxXU;
    void Add(float xRatio, float u) {
        if (xRatio < minXRatio) minXRatio = xRatio, minXU = u;
        if (xRatio > maxXRatio) maxXRatio = xRatio, maxXU = u;
    }
    float ComputeU(float xRatio) const { return glm::mix(minXU, maxXU, PartBetween(minXRatio, maxXRatio, xRatio)); }
};

}  // namespace

void ShearedMeshGeometry::Fields(FieldList& f) {
    FIELDS(f, slantDegree, slantLeft, leftEdgeAnchor, slantRight, rightEdgeAnchor, preserveSpriteCoordinates);
}

void ShearedMeshGeometry::ModifyMesh(Mesh& mesh) {
    const Rect area = GetNode().Area();
    const vec2 size = area.Size();
    if ((!slantLeft && !slantRight) || !(size.x > 0 && size.y > 0)) return;
    const float run = size.y * std::tan(glm::radians(slantDegree));  // how far a slanted side leads to the right
    // A single slanted side must not get beyond the other one.
    if (!slantLeft && size.x < run * rightEdgeAnchor) return;
    if (!slantRight && size.x < run * (1 - leftEdgeAnchor)) return;

    auto ratioOf = [&](float x) { return (x - area.min.x) / size.x; };
    std::map<float, Row> rows;
    if (preserveSpriteCoordinates)
        for (const Vertex& v : mesh.vertices) {
            const float ratio = ratioOf(v.position.x), u = v.uv0.x;
            rows.try_emplace(v.position.y, Row{ratio, u, ratio, u}).first->second.Add(ratio, u);
        }
    for (Vertex& v : mesh.vertices) {
        const float rise = (v.position.y - area.min.y) / size.y;
        const float left = area.min.x + (slantLeft ? run * (rise - leftEdgeAnchor) : 0),
                    right = area.max.x + (slantRight ? run * (rise - rightEdgeAnchor) : 0);
        v.position.x = glm::mix(left, right, ratioOf(v.position.x));
        if (preserveSpriteCoordinates) v.uv0.x = rows.at(v.position.y).ComputeU(ratioOf(v.position.x));
    }
}

void SimpleGradientModifier::Fields(FieldList& f) {
    FIELDS(f, gradientType, color00, color01, color10, color11);
}

void SimpleGradientModifier::ModifyMesh(Mesh& mesh) {
    const Rect area = GetNode().Area();
    const vec2 square = area.Size() * area.Size();
    // Where the other two corners lie along the diagonal.
    const float aside = square.x + square.y > 0 ? square.y / (square.x + square.y) : 0;
    vec4 bottomLeft = color00, topLeft = color01, bottomRight = color10, topRight = color11;
    switch (gradientType) {
        case GradientType::Vertical:
            topLeft = color11;
            bottomRight = color00;
            break;
        case GradientType::Horizontal:
            topLeft = color00;
            bottomRight = color11;
            break;
        case GradientType::Slash:
            topLeft = glm::mix(color00, color11, aside);
            bottomRight = glm::mix(color11, color00, aside);
            break;
        case GradientType::BackSlash:
            bottomLeft = glm::mix(color01, color10, aside);
            topRight = glm::mix(color10, color01, aside);
            break;
        case GradientType::FourCorner:
            break;
    }
    for (Vertex& v : mesh.vertices) {
        const float x = PartBetween(area.min.x, area.max.x, v.position.x),
                    y = PartBetween(area.min.y, area.max.y, v.position.y);
        const vec4 color = glm::mix(glm::mix(bottomLeft, bottomRight, x), glm::mix(topLeft, topRight, x), y);
        v.color = ToColor32(color * ToColor(v.color));
    }
}

void SimpleGradientModifier::Set(GradientType type, vec4 from, vec4 to) {
    gradientType = type;
    (type == GradientType::BackSlash ? color01 : color00) = from;
    (type == GradientType::BackSlash ? color10 : color11) = to;
}
void SimpleGradientModifier::SetFourCornerGradient(vec4 bottomLeftColor, vec4 bottomRightColor, vec4 topLeftColor,
                                                   vec4 topRightColor) {
    Set(GradientType::FourCorner, bottomLeftColor, topRightColor);
    color10 = bottomRightColor;
    color01 = topLeftColor;
}

}  // namespace Halix::GDUIKit
