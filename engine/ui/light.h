// Light on canvases.
#pragma once
#include "engine/ui/graphic.h"

namespace engine {

// Fades evenly from its middle to the edge of its rectangle.
class Halo final : public Graphic {
public:
    void OnCreate() override { raycastTarget = false; }
    void Populate(Mesh&) override;
    const Material& UsualMaterial() const override;
};

// Rays that turn slowly; within a narrow angle, the light out of an open box.
class Rays final : public Graphic {
public:
    int count = 14;
    vec2 angle{0, 360};                         // degrees, from the right over the top
    float length = 200, width = 12, speed = 8;  // units, degrees, degrees a second
    void Fields(FieldList&) override;
    void OnCreate() override { raycastTarget = false; }
    void Populate(Mesh&) override;
    const Material& UsualMaterial() const override;
};

}  // namespace engine
