// A smooth ribbon through any number of points, each with its own colour and width.
#pragma once
#include "engine/graphics/renderer.h"

namespace engine {

class SplineRenderer final : public Renderer {
public:
    struct Point {
        vec3 position{0};  // in the world
        vec4 color{1};
        float size = .1f;  // metres
        void Fields(FieldList& f) { FIELDS(f, position, color, size); }
    };
    std::vector<Point> points;
    float soft = 0;      // how much of its width fades out, 0 to 1
    bool light = false;  // adds light instead of covering

    void Fields(FieldList&) override;
    void Draw(DrawList&) override;

private:
    Mesh mesh_;
};

}  // namespace engine
