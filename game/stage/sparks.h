// Small lights in the air: what flies off a hit, and dust.
#pragma once
#include "engine/graphics/renderer.h"

namespace Durazi {

using namespace engine;

class Sparks : public Renderer {
public:
    void Fields(FieldList&) override;
    void Draw(DrawList&) override;
    int count = 200;
    vec3 reach{1};        // half the room they fill around the node
    bool bursts = false;  // fly from the middle, bright there and small at the end; otherwise they hang evenly
    float smallest = .03f, largest = .1f;
    std::vector<vec4> colors;

private:
    Mesh mesh_;
};

}  // namespace Durazi
