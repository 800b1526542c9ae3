#include "game/ui/shapes/rounded_modifiers.h"

template struct engine::Registered<Halix::GDUIKit::RoundedRectModifier>;
template struct engine::Registered<Halix::GDUIKit::RoundedDiamondModifier>;

namespace Halix::GDUIKit {

void RoundedModifier::Fields(FieldList& f) {
    FIELDS(f, hasStroke, strokeWidth, useRatio, widthHeightRatio, falloff);
}
void RoundedRectModifier::Fields(FieldList& f) {
    FIELDS(f, tlRadius, trRadius, blRadius, brRadius);
    RoundedModifier::Fields(f);
}
void RoundedDiamondModifier::Fields(FieldList& f) {
    FIELDS(f, topRadius, leftRadius, rightRadius, bottomRadius);
    RoundedModifier::Fields(f);
}

void RoundedModifier::ModifyMesh(Mesh& mesh) {
    const Rect area = GetNode().Area();
    const vec2 size = area.Size();
    if (!(size.x > 0 && size.y > 0)) return;
    const float unit = useRatio ? glm::mix(size.x, size.y, glm::clamp(widthHeightRatio, 0.f, 1.f)) : 1;
    constexpr float thinnest = 1e-6f;  // a stroke of 0 would fill it
    FormShape(mesh.vertices, area,
              {.diamond = IsDiamond(),
               .radii = GetRadii() * unit,
               .stroke = hasStroke ? std::max(strokeWidth * unit, thinnest) : 0,
               .soft = falloff,
               .inward = true});  // there are no triangles beyond the rectangle
}

}  // namespace Halix::GDUIKit
