// Rounded rectangles and diamonds: panels, buttons, bars, icons.
#pragma once
#include "engine/graphics/mesh.h"
#include "engine/ui/fillable.h"

namespace engine {

class Shape : public Fillable {
public:
    void Fields(FieldList&) override;
    void Populate(Mesh&) override;
    const Material& UsualMaterial() const override;

    bool diamond = false;
    Radii radius;        // of its corners or tips
    float stroke = 0;    // draws only an outline of this width; 0: filled
    float soft = 0;      // width of the edge's fade, for shadows and glows; 0: one pixel of the screen
    bool light = false;  // adds light instead of covering

    Gradient colors;  // multiplied by `color`
    bool showsColors = true;
    float colorsRotation = downwards;  // degrees, counter-clockwise; 0: from left to right

    float edge = 0;  // a line over the rim, of this width
    Gradient edgeColors;
    float edgeRotation = downwards;
};

}  // namespace engine
