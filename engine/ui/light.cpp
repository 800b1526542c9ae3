#include "engine/ui/light.h"

template struct engine::Registered<engine::Halo>;
template struct engine::Registered<engine::Rays>;

namespace engine {

const Material& Halo::UsualMaterial() const {
    static const Material& glow = InterfaceMaterial("Glow");
    return glow;
}
void Halo::Populate(Mesh& mesh) {
    const Rect area = GetNode().Area();
    const auto corner = [&](float x, float y) {
        const vec2 place = area.Center() + area.Size() / 2.f * vec2(x, y);
        return Vertex{vec3(place, 0), ToColor32(color), {x, y, 0, 0}, {}, {}};
    };
    mesh.AddQuad(corner(-1, -1), corner(-1, 1), corner(1, 1), corner(1, -1));
}

void Rays::Fields(FieldList& f) {
    Graphic::Fields(f);
    FIELDS(f, count, angle, length, width, speed);
}
const Material& Rays::UsualMaterial() const {
    static const Material& plain = InterfaceMaterial("Color");
    return plain;
}

void Rays::Populate(Mesh& mesh) {
    const auto time = float(Frames().Time());
    const float room = angle.y - angle.x;
    const bool isWhole = room >= 360;
    for (int i = 0; i < count; ++i) {  // no two are alike
        const float turns = time * speed / room * (isWhole || i % 2 ? 1.f : -.6f),
                    place = float(i) / float(count) + turns;
        const float part = place - std::floor(place), middle = glm::radians(angle.x + part * room);
        const float half = glm::radians(width / 2) * (.65f + .35f * std::sin(float(i) * 2.4f + time));
        const float reach = length * (.75f + .25f * std::sin(float(i) * 1.7f));
        const float shown = isWhole ? 1 : std::min(1.f, 6 * std::min(part, 1 - part));  // they come and go at the sides
        const auto corner = [&](float way, float distance, float alpha) {
            return Vertex{vec3(std::cos(way), std::sin(way), 0) * distance,
                          ToColor32(WithAlpha(color, color.a * alpha * shown)),
                          {},
                          {},
                          {}};
        };
        const Vertex tip = corner(middle, 0, 0), bright = corner(middle, reach * .3f, 1),
                     end = corner(middle, reach, 0);
        for (float side : {middle - half, middle + half}) {  // soft to all sides
            mesh.AddTriangle(tip, corner(side, reach, 0), bright);
            mesh.AddTriangle(bright, corner(side, reach, 0), end);
        }
    }
}

}  // namespace engine
