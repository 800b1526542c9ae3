#include "engine/graphics/air.h"

#include <glm/geometric.hpp>

template struct engine::Registered<engine::Light>;
template struct engine::Registered<engine::Fog>;

namespace engine {

void Light::Fields(FieldList& f) {
    FIELDS(f, color, ambient);
}
void Light::Draw(DrawList& list) {
    list.air.lightDirection = glm::normalize(vec3(GetNode().ToWorld()[2]));
    list.air.lightColor = vec3(color);
    list.air.ambient = vec3(ambient);
}

void Fog::Fields(FieldList& f) {
    FIELDS(f, color, start, end, density);
}
void Fog::Draw(DrawList& list) {
    list.air.fogColor = vec3(color);
    list.air.fogStart = start;
    list.air.fogEnd = end;
    list.air.fogDensity = density;
}

}  // namespace engine
