#include "game/ui/shapes/border.h"

#include "engine/base/format.h"

template struct engine::Registered<Halix::GDUIKit::RectBorder>;
template struct engine::Registered<Halix::GDUIKit::DiamondBorder>;

namespace Halix::GDUIKit {
namespace {

// The way around a ring, from one corner over the others back to it. It is measured along the inner outline; in a
// corner it turns around the inner corner, as if the outer one were round.
class Track {
public:
    struct Cut {
        vec2 inner, outer;
    };
    struct Place {  // an edge reaches from the tip of one corner to the tip of the next
        int edge;
        float way;  // from its beginning
        Cut cut;    // across the ring
    };

    Track(const Outline& outer, const Outline& inner, int start, bool clockwise, float cornerRatio) {
        auto corner = [&](const Outline& outline, int i) { return outline[size_t(start + (clockwise ? i : -i)) & 3]; };
        for (int i = 0; i < 4; ++i) {
            Corner& c = corners_[size_t(i)];
            c.inner = corner(inner, i);
            c.tip = corner(outer, i);
            c.begin = Foot(c.inner, corner(outer, i - 1), c.tip);
            c.end = Foot(c.inner, c.tip, corner(outer, i + 1));
            const float thickness = glm::distance(c.inner, c.begin);
            c.halfAngle = std::atan2(glm::distance(c.begin, c.tip), thickness);
            c.halfArc = cornerRatio * c.halfAngle * thickness;
        }
    }

    float LengthOf(int edge) const { return At(edge).halfArc + SideOf(edge) + At(edge + 1).halfArc; }
    float Length() const { return LengthOf(0) + LengthOf(1) + LengthOf(2) + LengthOf(3); }

    Cut CutAtTip(int corner) const { return {At(corner).inner, At(corner).tip}; }
    Cut CutAt(int edge, float way) const {
        const Corner &from = At(edge), &to = At(edge + 1);
        const float side = SideOf(edge);
        if (way < from.halfArc) return {from.inner, from.OnArc(from.end, 1 - way / from.halfArc)};
        way -= from.halfArc;
        if (way > side) return {to.inner, to.OnArc(to.begin, std::min((way - side) / to.halfArc, 1.f))};
        const float t = side > 0 ? way / side : 1;
        return {glm::mix(from.inner, to.inner, t), glm::mix(from.end, to.begin, t)};
    }

    Place StartOnEdge() const {
        const float way = At(0).halfArc + SideOf(0) / 2;
        return {0, way, CutAt(0, way)};
    }
    Place StartAt(BorderTypes::OriginCornerAnchor anchor) const {
        const Corner& corner = At(0);
        if (anchor == BorderTypes::OriginCornerAnchor::Begin)
            return {-1, LengthOf(-1) - corner.halfArc, {corner.inner, corner.begin}};
        if (anchor == BorderTypes::OriginCornerAnchor::End) return {0, corner.halfArc, {corner.inner, corner.end}};
        return {0, 0, CutAtTip(0)};
    }

private:
    struct Corner {
        vec2 inner, tip;
        vec2 begin, end;  // on the outer edges, straight across from the inner corner
        float halfAngle, halfArc;
        // Where a ray from the inner corner, which turns evenly from there to the tip, meets the edge.
        vec2 OnArc(vec2 from, float t) const {
            return glm::mix(from, tip, std::tan(halfAngle * t) / std::tan(halfAngle));
        }
    };
    static vec2 Foot(vec2 place, vec2 from, vec2 to) {
        const vec2 along = to - from;
        return from + along * (glm::dot(place - from, along) / glm::dot(along, along));
    }
    const Corner& At(int corner) const { return corners_[size_t(corner) & 3]; }
    float SideOf(int edge) const { return glm::distance(At(edge).inner, At(edge + 1).inner); }

    std::array<Corner, 4> corners_;
};

}  // namespace

vec2 DiamondBorder::ThicknessIn(vec2 size) const {
    if (std::min(size.x, size.y) < smallest) return vec2(0);
    return width * glm::length(size) / vec2(size.y, size.x);
}

void Border::Fields(FieldList& f) {
    FilledImage::Fields(f);
    FIELDS(f, width, alignment, fillType, originCategory, originIndex, originAnchor, cornerRadiusRatio);
}

void Border::Populate(Mesh& mesh) {
    const Rect area = GetNode().Area();
    const vec2 thickness = ThicknessIn(area.Size()), outside = thickness * (float(alignment) / 2);
    const Rect bounds{area.min - outside, area.max + outside};
    if (width < smallest || thickness.x < smallest || IsTooSmall(bounds)) return;
    const vec2 room = bounds.Size() / 2.f / thickness;
    const float shown = std::min({1.f, room.x, room.y});  // of the thickness: below 1 there is no hole left
    const Outline outer = OutlineIn(bounds),
                  inner = OutlineIn({bounds.min + thickness * shown, bounds.max - thickness * shown});
    switch (fillType) {
        case BorderTypes::FillType::None:
            return shown < 1 ? AddPolygon(mesh, outer) : AddRing(mesh, outer, inner);
        case BorderTypes::FillType::BorderSpecific:
            return fillAmount < 1 ? AddTrack(mesh, outer, inner) : AddRing(mesh, outer, inner);
        case BorderTypes::FillType::Image:
            if (shown < 1) return AddFilled(mesh, std::span(&outer, 1), bounds);
            std::array<Outline, 4> bands;
            for (size_t i = 0; i < 4; ++i) bands[i] = {outer[i], outer[(i + 1) % 4], inner[(i + 1) % 4], inner[i]};
            return AddFilled(mesh, bands, bounds);
    }
}

void Border::AddRing(Mesh& mesh, const Outline& outer, const Outline& inner) const {
    const auto first = uint32_t(mesh.vertices.size());
    for (const Outline* outline : {&outer, &inner})
        for (vec2 corner : *outline) mesh.vertices.push_back({vec3(corner, 0), ToColor32(color), {}, {}, {}});
    for (uint32_t i = 0; i < 4; ++i) {
        const uint32_t a = first + i, b = first + (i + 1) % 4;
        mesh.indices.insert(mesh.indices.end(), {a, b, b + 4, a, b + 4, a + 4});
    }
}

void Border::AddTrack(Mesh& mesh, const Outline& outer, const Outline& inner) const {
    if (fillAmount < smallest) return;
    if (originIndex < 0 || originIndex > 3) throw std::out_of_range(Format("there is no originIndex {0}", originIndex));
    int start = originIndex;
    const bool atCorner = originCategory == BorderTypes::OriginCategory::Corner;
    if (!atCorner) start = CornerAfterEdge(originIndex) - fillClockwise;  // the one from which the way would come
    Track track(outer, inner, start, fillClockwise, cornerRadiusRatio);
    if (track.Length() < smallest) track = Track(outer, inner, start, fillClockwise, 1);  // there are only corners

    auto [edge, way, from] = atCorner ? track.StartAt(originAnchor) : track.StartOnEdge();
    for (float left = fillAmount * track.Length();; way = 0) {
        const float rest = track.LengthOf(edge) - way;
        const Track::Cut to = left <= rest ? track.CutAt(edge, way + left) : track.CutAtTip(++edge);
        if (fillClockwise)
            AddPolygon(mesh, std::array{from.inner, from.outer, to.outer, to.inner});
        else
            AddPolygon(mesh, std::array{to.inner, to.outer, from.outer, from.inner});
        if (left <= rest) return;
        left -= rest;
        from = to;
    }
}

}  // namespace Halix::GDUIKit
