// A surface that hangs on bones, as its file holds it: what the build makes and the game shows.
#pragma once
#include <array>
#include <filesystem>
#include <string>
#include <vector>

#include "engine/graphics/color.h"

namespace engine {

struct Skin {
    struct Bone {
        std::string name;  // of its node
        vec3 start;        // where that stands at rest, seen from the skeleton's node
    };
    struct Corner {
        vec3 place, normal;  // at rest
        vec2 uv;
        Color32 color;
        std::array<uint8_t, 4> bones, weights;  // numbers of bones; the weights add up to 255
    };
    std::vector<Bone> bones;  // none: it moves as a whole
    std::vector<Corner> corners;
    std::vector<uint32_t> indices;
};

// Both throw std::runtime_error: files that can't be written, and what is no such file.
void SaveSkin(const Skin&, const std::filesystem::path&);
Skin LoadSkin(const std::filesystem::path&);

}  // namespace engine
