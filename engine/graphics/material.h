// How a mesh is painted: a shader, its values, and when it is drawn.
#pragma once
#include <map>
#include <string>

#include "engine/graphics/texture.h"

namespace engine {

// The same type describes what one renderer changes of its material.
class Material : public Object {
public:
    Material() = default;
    explicit Material(std::string shader, int queue = transparent) : shader(std::move(shader)), queue(queue) {}
    void Fields(FieldList&) override;

    static constexpr int opaque = 2000, transparent = 3000;

    std::string name;              // for whoever looks for it among others
    std::string shader = "Color";  // one of shaders.cpp
    int queue = transparent;       // smaller is drawn earlier; below 2500 it is solid: hides what lies behind
    bool closed = false;           // its solids have no openings, so nobody sees their back sides
    std::map<std::string, vec4> values;
    std::map<std::string, Asset<Texture>> textures;

    bool IsOpaque() const { return queue < 2500; }
};

}  // namespace engine
