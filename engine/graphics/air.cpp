#include "engine/graphics/air.h"

#include <glm/geometric.hpp>

template struct engine::Registered<engine::Light>;
template struct engine::Registered<engine::Fog>;

namespace engine {

void Light::Fields(FieldList& f) {
    FIELDS(f, color, ambient, layers);
}
void Light::Draw(DrawList& list) {
    const mat4 place = GetNode().ToWorld();
    list.air.lights.push_back(
        {vec3(place[3]), glm::normalize(vec3(place[2])), vec3(color), vec3(ambient), MaskOf(layers)});
}

void Fog::Fields(FieldList& f) {
    FIELDS(f, color, start, end, density);
}
void Fog::Draw(DrawList& list) {
    list.air.fogs.push_back({vec3(GetNode().ToWorld()[3]), vec3(color), start, end, density});
}

}  // namespace engine
