// Wide soft colours: the light of a sky, a planet and the air around it. They are computed at the corners of a fine
// mesh, which costs nothing for each pixel.
#pragma once
#include "engine/graphics/renderer.h"

namespace engine {

class DiscRenderer final : public Renderer {  // flat, and faces backwards
public:
    void Fields(FieldList&) override;
    void OnCreate() override;
    void Draw(DrawList&) override;
    float inner = 0, outer = 1;  // metres from the middle; a ring begins there
    Gradient colors;             // from the inside outwards
    Gradient across;             // from left to right, multiplies the others
    bool light = false;          // adds light instead of covering
    bool onCamera = false;       // hangs before the camera of its layer: that is its parent then

private:
    Mesh mesh_;
};

}  // namespace engine
