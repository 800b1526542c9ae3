// Rounded rectangles and diamonds: panels, buttons, bars, icons.
#pragma once
#include "engine/ui/graphic.h"

namespace engine {

class Shape : public Graphic {
public:
    void Fields(FieldList&) override;
    void Populate(Mesh&) override;
    const Material& UsualMaterial() const override;

    bool diamond = false;
    float radius = 0;          // of the corners
    float stroke = 0;          // draws only an outline of this width; 0: filled
    float soft = 0;            // width of the edge's fade, for shadows and glows; 0: one pixel of the screen
    std::vector<vec4> colors;  // a gradient from top to bottom, multiplied by `color`
    bool across = false;       // the gradient runs from left to right
    bool light = false;        // adds light instead of covering

    float edge = 0;  // a line over the rim, of this width
    std::vector<vec4> edgeColors;
    bool edgeAcross = false;
};

}  // namespace engine
