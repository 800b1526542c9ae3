#include "engine/ui/shape.h"

template struct engine::Registered<engine::Shape>;

namespace engine {

void Shape::Fields(FieldList& f) {
    Fillable::Fields(f);
    FIELDS(f, diamond, radius, stroke, soft, light, colors, showsColors, colorsRotation, edge, edgeColors,
           edgeRotation);
}
const Material& Shape::UsualMaterial() const {
    static const Material &rectangle = InterfaceMaterial("Shape"), &rhombus = InterfaceMaterial("Diamond");
    return diamond ? rhombus : rectangle;
}
void Shape::Populate(Mesh& mesh) {
    const Rect area = GetNode().Area();
    ShapeStyle style{.diamond = diamond, .radii = radius, .stroke = stroke, .soft = soft, .light = light};
    AddShape(mesh, area, style, ToColor32(color));
    if (showsColors) ColorAlong(mesh, area, colors, colorsRotation);
    if (edge > 0) {
        Mesh rim;
        style.stroke = edge;
        AddShape(rim, area, style, ToColor32(color));
        ColorAlong(rim, area, edgeColors, edgeRotation);
        mesh.Append(rim);
    }
    KeepFilled(mesh, area);
}

}  // namespace engine
