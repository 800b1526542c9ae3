// Rectangles and diamonds of few triangles. Without a sprite the fill settings show a part of them.
#pragma once
#include "engine/ui/image.h"

namespace Halix::GDUIKit {

using namespace engine;

// The corners of a shape, clockwise: of a rectangle from the bottom left one, of a diamond from the lowest.
using Outline = std::array<vec2, 4>;

class FilledImage : public Image {
public:
    void Populate(Mesh&) override;
    const Material& UsualMaterial() const override;

protected:
    virtual Outline OutlineIn(const Rect& bounds) const;
    static Outline DiamondIn(const Rect& bounds);
    void AddPolygon(Mesh&, std::span<const vec2> corners) const;
    // Adds what the filling shows of them.
    void AddFilled(Mesh&, std::span<const Outline>, const Rect& bounds) const;

    static constexpr float smallest = .001f;  // what is smaller isn't drawn
    static bool IsTooSmall(const Rect& r) { return !(r.Size().x >= smallest && r.Size().y >= smallest); }
};

// Its tips touch the middles of the sides. A sprite is cut to it.
class DiamondImage : public FilledImage {
public:
    void Populate(Mesh&) override;

private:
    Outline OutlineIn(const Rect& bounds) const override { return DiamondIn(bounds); }
};

}  // namespace Halix::GDUIKit
