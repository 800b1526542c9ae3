// Rings along the edge of a rectangle or a diamond. They may show a part, or fill up like a track that runs around.
#pragma once
#include "game/ui/shapes/filled_image.h"

namespace Halix::GDUIKit {

namespace BorderTypes {
enum class Alignment { Inside, Middle, Outside };  // where the ring lies, seen from the node's rectangle
enum class FillType {
    None,           // the whole ring
    Image,          // what the fill settings of an image show of it
    BorderSpecific  // a length along the ring, from its origin
};
enum class OriginCategory { MidEdge, Corner };
enum class OriginSide { Bottom, Left, Top, Right };
enum class OriginCorner { BottomLeft, TopLeft, TopRight, BottomRight };
enum class OriginCornerAnchor { Begin, Mid, End };  // where the way enters the corner, its tip, where it leaves it
}  // namespace BorderTypes

class Border : public FilledImage {
public:
    void Fields(FieldList&) override;
    void Populate(Mesh&) override;

    float width = 0;
    BorderTypes::Alignment alignment = BorderTypes::Alignment::Inside;
    BorderTypes::FillType fillType = BorderTypes::FillType::None;

    // For BorderSpecific. The origin's number is that of the side or the corner of the rectangle where the way begins:
    // an OriginSide or an OriginCorner.
    BorderTypes::OriginCategory originCategory = BorderTypes::OriginCategory::MidEdge;
    int originIndex = 0;
    BorderTypes::OriginCornerAnchor originAnchor = BorderTypes::OriginCornerAnchor::Mid;
    float cornerRadiusRatio = 0;  // how long the way through a corner counts: 0 not at all, 1 like a round one

protected:
    // How far the inner outline lies from the outer one, along x and y. Nothing: it can't be drawn.
    virtual vec2 ThicknessIn(vec2 size) const = 0;
    // The corner at the clockwise end of the edge that an origin names.
    virtual int CornerAfterEdge(int origin) const = 0;

private:
    void AddRing(Mesh&, const Outline& outer, const Outline& inner) const;
    void AddTrack(Mesh&, const Outline& outer, const Outline& inner) const;
};

class RectBorder final : public Border {
    vec2 ThicknessIn(vec2) const override { return vec2(width); }
    int CornerAfterEdge(int side) const override { return side; }
};

class DiamondBorder final : public Border {
public:
    DiamondBorder() { originCategory = BorderTypes::OriginCategory::Corner; }

private:
    Outline OutlineIn(const Rect& bounds) const override { return DiamondIn(bounds); }
    vec2 ThicknessIn(vec2 size) const override;
    int CornerAfterEdge(int corner) const override { return corner + 1; }
};

}  // namespace Halix::GDUIKit
