// Light and fog of the world: components that designers place anywhere in it.
#pragma once
#include "engine/graphics/drawable.h"

namespace engine {

class Light : public Drawable {  // shines along the node's forward axis, from very far
public:
    void Fields(FieldList&) override;
    void Draw(DrawList&) override;
    vec4 color{1};
    vec4 ambient{.2f, .2f, .2f, 1};  // reaches everything alike
    std::vector<int> layers;         // of the nodes that it shines on; none: all
};

class Fog : public Drawable {
public:
    void Fields(FieldList&) override;
    void Draw(DrawList&) override;
    vec4 color{0, 0, 0, 1};
    float start = 10, end = 100;  // metres from the camera
    float density = 0;            // more of it everywhere: how much a metre takes away
};

}  // namespace engine
