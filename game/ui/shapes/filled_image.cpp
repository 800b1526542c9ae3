#include "game/ui/shapes/filled_image.h"

#include "engine/base/format.h"

template struct engine::Registered<Halix::GDUIKit::FilledImage>;
template struct engine::Registered<Halix::GDUIKit::DiamondImage>;

namespace Halix::GDUIKit {
namespace {

struct Polygon {
    std::array<vec2, 8> corners;  // two cuts make six of four
    size_t count = 0;
    void Add(vec2 corner) { corners[count++] = corner; }
};

// What lies on the positive side of a line.
Polygon Cut(const Polygon& whole, vec3 line) {
    Polygon part;
    for (size_t i = 0; i < whole.count; ++i) {
        const vec2 from = whole.corners[i], to = whole.corners[(i + 1) % whole.count];
        const float a = glm::dot(line, vec3(from, 1)), b = glm::dot(line, vec3(to, 1));
        if (a >= 0) part.Add(from);
        if ((a > 0 && b < 0) || (a < 0 && b > 0)) part.Add(glm::mix(from, to, a / (a - b)));
    }
    return part;
}

}  // namespace

const Material& FilledImage::UsualMaterial() const {
    static const Material& plain = InterfaceMaterial("Plain");
    return sprite ? Image::UsualMaterial() : plain;
}

void FilledImage::Populate(Mesh& mesh) {
    if (sprite) return Image::Populate(mesh);
    const Rect area = GetNode().Area();
    if (IsTooSmall(area)) return;
    const Outline outline = OutlineIn(area);
    if (type == ImageType::Filled)
        AddFilled(mesh, std::span(&outline, 1), area);
    else
        AddPolygon(mesh, outline);
}

void FilledImage::AddPolygon(Mesh& mesh, std::span<const vec2> corners) const {
    const auto first = uint32_t(mesh.vertices.size());
    for (vec2 corner : corners) mesh.vertices.push_back({vec3(corner, 0), ToColor32(color), {}, {}, {}});
    for (uint32_t i = 2; i < corners.size(); ++i)
        mesh.indices.insert(mesh.indices.end(), {first, first + i - 1, first + i});
}

void FilledImage::AddFilled(Mesh& mesh, std::span<const Outline> shapes, const Rect& bounds) const {
    if (fillAmount < smallest) return;
    const bool isLinear = fillMethod == FillMethod::Horizontal || fillMethod == FillMethod::Vertical;
    if (fillAmount < 1 && (fillOrigin < 0 || fillOrigin > (isLinear ? 1 : 3)))
        throw std::out_of_range(Format("there is no fillOrigin {0}", fillOrigin));
    const FilledParts parts = PartsOf(bounds, fillMethod, fillOrigin, fillAmount, fillClockwise);
    for (const Outline& shape : shapes)
        for (auto& lines : parts) {
            Polygon polygon;
            for (vec2 corner : shape) polygon.Add(corner);
            for (vec3 line : lines) polygon = Cut(polygon, line);
            if (polygon.count > 2) AddPolygon(mesh, std::span(polygon.corners.data(), polygon.count));
        }
}

Outline FilledImage::OutlineIn(const Rect& b) const {
    return {b.min, vec2(b.min.x, b.max.y), b.max, vec2(b.max.x, b.min.y)};
}
Outline FilledImage::DiamondIn(const Rect& b) {
    const vec2 middle = b.Center();
    return {vec2(middle.x, b.min.y), vec2(b.min.x, middle.y), vec2(middle.x, b.max.y), vec2(b.max.x, middle.y)};
}

void DiamondImage::Populate(Mesh& mesh) {
    FilledImage::Populate(mesh);
    if (!sprite) return;
    const Outline outline = OutlineIn(DrawingArea());
    for (size_t i = 0; i < 4; ++i) {
        const vec2 from = outline[i], along = outline[(i + 1) % 4] - from, inward(along.y, -along.x);
        CutAlong(mesh, vec3(inward, -glm::dot(inward, from)), engine::Cut::KeepPositiveSide);
    }
}

}  // namespace Halix::GDUIKit
