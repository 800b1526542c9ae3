// A ribbon of light along the way that its node has just come.
#pragma once
#include <deque>

#include "engine/graphics/renderer.h"

namespace engine {

class Trail final : public Renderer {
public:
    float seconds = .25f, width = 1;  // how long it stays, and how wide it is in the node's own space
    void Fields(FieldList&) override;
    void OnEnable() override { way_.clear(); }
    void OnLateUpdate() override;
    void Draw(DrawList&) override;

private:
    struct Place {
        vec3 at;
        double time;
    };
    std::deque<Place> way_;  // the newest one first
    Mesh mesh_;
};

}  // namespace engine
