// A mirror on the ground.
#pragma once
#include "engine/graphics/renderer.h"

namespace engine {

// Draws what stands below another node a second time, upside down beneath this node's height. Whatever lies on the
// ground decides how much of it shines through. Only with effects switched on.
class Reflection : public Drawable {
public:
    void Fields(FieldList&) override;
    void Draw(DrawList&) override;
    Ref<Node> source;
    vec4 color{1};
    int sortingOrder = -2;  // below the ground
};

}  // namespace engine
