// What is to be drawn, as plain data: cameras and items go in, sorted and merged batches come out.
#pragma once
#include <memory>
#include <span>

#include "engine/graphics/material.h"
#include "engine/graphics/mesh.h"

namespace engine {

enum class Clear { ColorAndDepth, Depth, Nothing };

// Bit n stands for layer n of the nodes. Canvases that lie on the screen itself are seen by no camera.
using LayerMask = uint64_t;
constexpr LayerMask allLayers = 0xffffffff, screenLayer = allLayers + 1;
LayerMask MaskOf(std::span<const int> layers);  // none: all

// One look at the world. The space is left-handed: x right, y up, z forward.
struct View {
    mat4 view{1}, projection{1};
    Rect viewport{vec2(0), vec2(1)};  // part of the target, from its bottom left corner
    LayerMask layers = allLayers;
    int order = 0;  // smaller is drawn earlier
    Clear clear = Clear::ColorAndDepth;
    vec4 background{0, 0, 0, 1};
    std::shared_ptr<Texture> target;                       // none: the window
    std::vector<std::shared_ptr<const Material>> effects;  // over the whole viewport, right after this view
};

struct Item {
    const Mesh* mesh = nullptr;
    const Material* material = nullptr;
    const Texture* texture = nullptr;     // the shader's `image`
    const Material* overrides = nullptr;  // values of this renderer alone
    mat4 place{1};
    LayerMask layer = 1;
    int order = 0;  // within the same queue
    Color32 tint{};
    bool isMirrored = false;  // its triangles are turned over, which matters where only their fronts are painted
};

// What shines on a solid: `ambient` from all sides alike.
struct Lighting {
    static constexpr int mostLights = 4;
    vec3 ambient{0}, directions[mostLights]{}, colors[mostLights]{};
};

struct Air {  // light and fog of the world
    struct Light {
        vec3 place, direction, color, ambient;
        LayerMask layers;  // that it shines on
    };
    struct Fog {
        vec3 place{0}, color{0};
        float start = 1e9f, end = 2e9f;  // metres from the eye; a flat view has no fog
        float density = 0;               // of fog that has no end, by the metre
    };
    std::vector<Light> lights;
    std::vector<Fog> fogs;

    // Players and stages whose places lie very far apart each have an air of their own.
    Lighting LightingOf(LayerMask layer, vec3 camera) const;
    Fog FogOf(vec3 camera) const;
};

struct Batch {
    const Material* material;
    const Texture* texture;
    const Material* overrides;
    uint32_t first, count;  // in the frame's indices
    LayerMask layer = 1;    // of solids, since lights differ by it
};
struct Pass {
    const View* view;
    std::vector<Batch> batches;
};
struct Frame {
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<Pass> passes;
    Air air;
};

// The frame points at the views and items: use it before they change.
void Compose(std::span<const View> views, std::span<const Item> items, Frame& frame);

}  // namespace engine
