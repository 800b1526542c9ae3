#include "engine/graphics/material.h"

#include "engine/graphics/shaders.h"

template struct engine::Registered<engine::Material>;

namespace engine {

// Names of which the shaders know all, so that a slip of the pen is told.
static constexpr Kind NameOf(std::string_view (*what)(), std::vector<std::string_view> (*all)()) {
    Kind name = kind<std::string>;
    name.typeName = what;
    name.words = all;
    return name;
}
static constexpr Kind shaderName = NameOf([] { return std::string_view("a shader"); }, ShaderNames);
static constexpr Kind valueName = NameOf([] { return std::string_view("a value of a shader"); }, ShaderValues);
static constexpr Kind valuesByName = [] {
    Kind table = kind<std::map<std::string, vec4>>;
    table.key = &valueName;
    return table;
}();

static Slot As(const Kind& kind, Slot slot) {
    slot.kind = &kind;
    return slot;
}
void Material::Fields(FieldList& f) {
    FIELDS(f, name, queue, closed, textures);
    f("shader", As(shaderName, shader))("values", As(valuesByName, values));
}

}  // namespace engine
