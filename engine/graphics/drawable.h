// Components that have a part in the picture, and where they put it.
#pragma once
#include "engine/graphics/frame.h"

namespace engine {

// Everything to draw in this frame. Items point at meshes and materials that their components keep.
struct DrawList {
    std::vector<View> views;
    std::vector<Item> items;
    Air air;
};

class Drawable : public Component {
public:
    virtual void Draw(DrawList&) = 0;  // once a frame, in the order of the tree, while active
};

// The size of the window, or of the picture that is taken, in pixels. Canvases and cameras follow it.
vec2 ScreenSize();
void SetScreenSize(vec2 size);

}  // namespace engine
