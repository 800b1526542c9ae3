// Wide soft colours: the light of a sky, a planet and the air around it. They are computed at the corners of a fine
// mesh, which costs nothing for each pixel.
#pragma once
#include "engine/graphics/renderer.h"

namespace engine {

class SkyRenderer : public Renderer {  // flat, and faces backwards
public:
    void Fields(FieldList&) override;
    void Draw(DrawList&) override;
    bool onCamera = false;  // hangs before the camera of its layer: that is its parent then

protected:
    Mesh mesh_;
};

class DiscRenderer final : public SkyRenderer {
public:
    void Fields(FieldList&) override;
    void OnCreate() override;
    float inner = 0, outer = 1;  // metres from the middle; a ring begins there
    Gradient colors;             // from the inside outwards
    Gradient across;             // from left to right, multiplies the others
    bool light = false;          // adds light instead of covering
};

// Several wide lights as one: each pixel is painted once, however many shine there.
class SoftLights final : public SkyRenderer {
public:
    struct Light {
        vec2 place{0}, reach{1};  // metres
        vec4 color{1};
        void Fields(FieldList& f) { FIELDS(f, place, reach, color); }
    };
    std::vector<Light> lights;
    Gradient falloff;  // its alphas, from the middle of each light to its end
    void Fields(FieldList&) override;
    void OnCreate() override;

private:
    vec3 ShineAt(vec2 place) const;
};

}  // namespace engine
