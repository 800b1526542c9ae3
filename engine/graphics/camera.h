// Where the world is seen from, and on which part of the screen.
#pragma once
#include "engine/graphics/drawable.h"

namespace engine {

class Camera : public Drawable {
public:
    void Fields(FieldList&) override;

    float fieldOfView = 60;      // degrees from bottom to top
    float orthographicSize = 0;  // half the height it sees, in metres, without perspective; 0: fieldOfView counts
    float nearest = .1f, farthest = 1000;
    Rect viewport{vec2(0), vec2(1)};  // part of the screen, from its bottom left corner
    std::vector<int> layers;          // of the nodes it sees; none: all
    int order = 0;                    // smaller is drawn earlier
    Clear clear = Clear::ColorAndDepth;
    vec4 background{0, 0, 0, 1};
    std::vector<Asset<Material>> effects;  // over what it has drawn, for example Bloom
    bool runsEffects = true;
    std::shared_ptr<Texture> target;  // none: the screen

    void Draw(DrawList&) override;
    View GetView() const;
    vec2 TargetSize() const;  // pixels

    // Places on the screen are in pixels from the bottom left corner; z is the distance in front of the camera.
    vec3 WorldToScreen(vec3 place) const;
    vec3 ScreenToWorld(vec3 place) const;
};

// The camera that is drawn first and sees the layer; null if there is none.
Camera* FindCamera(World&, int layer = 0);

}  // namespace engine
