#include "engine/graphics/material.h"

template struct engine::Registered<engine::Material>;

namespace engine {

void Material::Fields(FieldList& f) {
    FIELDS(f, name, shader, queue, closed, values, textures);
}

}  // namespace engine
