#include "engine/ui/shape.h"

template struct engine::Registered<engine::Shape>;

namespace engine {

void Shape::Fields(FieldList& f) {
    Graphic::Fields(f);
    FIELDS(f, diamond, radius, stroke, soft, colors, across, light, edge, edgeColors, edgeAcross);
}
const Material& Shape::UsualMaterial() const {
    static const Material &rectangle = InterfaceMaterial("Shape"), &rhombus = InterfaceMaterial("Diamond");
    return diamond ? rhombus : rectangle;
}
void Shape::Populate(Mesh& mesh) {
    const Rect area = GetNode().Area();
    ShapeStyle style{.diamond = diamond, .radii = vec4(radius), .stroke = stroke, .soft = soft, .light = light};
    Mesh part;
    AddShape(part, area, style, ToColor32(color));
    ColorAlong(part, area, colors, across);
    mesh.Append(part);
    if (edge <= 0) return;
    part.Clear();
    style.stroke = edge;
    AddShape(part, area, style, ToColor32(color));
    ColorAlong(part, area, edgeColors, edgeAcross);
    mesh.Append(part);
}

}  // namespace engine
