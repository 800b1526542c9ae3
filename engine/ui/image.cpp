#include "engine/ui/image.h"

#include <glm/trigonometric.hpp>

template struct engine::Registered<engine::Image>;
template struct engine::Registered<engine::RawImage>;

namespace engine {
namespace {

void AddPicture(Mesh& mesh, const Rect& area, const Rect& uv, float radius, Color32 color) {
    if (area.max.x <= area.min.x || area.max.y <= area.min.y) return;
    if (radius > 0) {
        const size_t first = mesh.vertices.size();
        AddShape(mesh, area, {.radii = vec4(radius), .inward = true}, color);
        for (size_t i = first; i < mesh.vertices.size(); ++i) {
            vec4& place = mesh.vertices[i].uv0;
            place = vec4(uv.min + vec2(place) * uv.Size(), place.z, place.w);
        }
        return;
    }
    auto corner = [&](float x, float y) {
        const vec2 t(x, y);
        return Vertex{vec3(glm::mix(area.min, area.max, t), 0), color, vec4(glm::mix(uv.min, uv.max, t), 0, 0), {}, {}};
    };
    mesh.AddQuad(corner(0, 0), corner(0, 1), corner(1, 1), corner(1, 0));
}

const Material& PictureMaterial(float radius) {
    static const Material &plain = InterfaceMaterial("Image"), &rounded = InterfaceMaterial("ShapeImage");
    return radius > 0 ? rounded : plain;
}

constexpr Rect whole{vec2(0), vec2(1)};

}  // namespace

// ---- filling ----
static void KeepWedge(Mesh& mesh, vec2 center, float fromDegrees, float toDegrees) {
    Mesh result;
    while (fromDegrees < toDegrees) {  // pieces below 180 degrees are cut out by their two sides
        const float end = std::min(fromDegrees + 90, toDegrees);
        Mesh piece = mesh;
        const float a = glm::radians(fromDegrees), b = glm::radians(end);
        const vec2 left(-std::sin(a), std::cos(a)), right(std::sin(b), -std::cos(b));
        CutAlong(piece, vec3(left, -glm::dot(left, center)), Cut::KeepPositiveSide);
        CutAlong(piece, vec3(right, -glm::dot(right, center)), Cut::KeepPositiveSide);
        result.Append(piece);
        fromDegrees = end;
    }
    mesh = std::move(result);
}

void FillMesh(Mesh& mesh, const Rect& area, FillMethod method, int origin, float amount, bool clockwise) {
    amount = glm::clamp(amount, 0.f, 1.f);
    if (amount >= 1) return;
    if (amount <= 0) return mesh.Clear();
    origin = glm::clamp(origin, 0, 3);
    const vec2 size = area.Size();
    if (method == FillMethod::Horizontal || method == FillMethod::Vertical) {
        const int axis = method == FillMethod::Vertical;
        vec3 line(0);
        line[axis] = origin == 0 ? -1.f : 1.f;
        line.z = origin == 0 ? area.min[axis] + amount * size[axis] : -(area.max[axis] - amount * size[axis]);
        return CutAlong(mesh, line, Cut::KeepPositiveSide);
    }

    struct Start {
        vec2 center;      // in the area
        float low, span;  // degrees, counter-clockwise from the right
    };
    static constexpr std::array<std::array<Start, 4>, 3> starts{{
        {{{{0, 0}, 0, 90}, {{0, 1}, -90, 90}, {{1, 1}, 180, 90}, {{1, 0}, 90, 90}}},
        {{{{.5f, 0}, 0, 180}, {{0, .5f}, -90, 180}, {{.5f, 1}, 180, 180}, {{1, .5f}, 90, 180}}},
        {{{{.5f, .5f}, -90, 360}, {{.5f, .5f}, 0, 360}, {{.5f, .5f}, 90, 360}, {{.5f, .5f}, 180, 360}}},
    }};
    const Start& start = starts[size_t(method) - size_t(FillMethod::Radial90)][size_t(origin)];
    const float swept = amount * start.span, low = clockwise ? start.low + start.span - swept : start.low;
    KeepWedge(mesh, area.min + start.center * size, low, low + swept);
}

// ---- images ----
void Image::Fields(FieldList& f) {
    Graphic::Fields(f);
    FIELDS(f, Optional(sprite), type, preserveAspect, radius, border, pixelsPerUnit, fillMethod, fillOrigin, fillAmount,
           fillClockwise);
}
const Material& Image::UsualMaterial() const {
    return PictureMaterial(type == ImageType::Simple ? radius : 0);
}
void Image::SetNativeSize() {
    if (sprite) GetNode().SetAreaSize(vec2(sprite->width, sprite->height) / pixelsPerUnit);
}

Rect Image::DrawingArea() const {
    const Rect area = GetNode().Area();
    if (!preserveAspect || !sprite) return area;
    const vec2 own(sprite->width, sprite->height);
    const vec2 half = own * std::min(area.Size().x / own.x, area.Size().y / own.y) / 2.f;
    return {area.Center() - half, area.Center() + half};
}

void Image::Populate(Mesh& mesh) {
    if (type == ImageType::Sliced && sprite) return PopulateSliced(mesh);
    if (type == ImageType::Tiled && sprite) return PopulateTiled(mesh);
    const Rect area = DrawingArea();
    AddPicture(mesh, area, whole, type == ImageType::Simple ? radius : 0, ToColor32(color));
    if (type == ImageType::Filled) FillMesh(mesh, area, fillMethod, fillOrigin, fillAmount, fillClockwise);
}

void Image::PopulateSliced(Mesh& mesh) const {
    const Rect area = GetNode().Area();
    const vec2 pixels(sprite->width, sprite->height), low(border.x, border.y), high(border.z, border.w);
    const vec2 wanted = (low + high) / pixelsPerUnit, size = area.Size();
    vec2 shrink(1);  // borders that do not fit get narrower together
    for (int axis : {0, 1})
        if (wanted[axis] > size[axis]) shrink[axis] = size[axis] / wanted[axis];
    const std::array places{area.min, area.min + low / pixelsPerUnit * shrink, area.max - high / pixelsPerUnit * shrink,
                            area.max};
    const std::array uvs{vec2(0), low / pixels, 1.f - high / pixels, vec2(1)};
    for (size_t y = 0; y < 3; ++y)
        for (size_t x = 0; x < 3; ++x)
            AddPicture(mesh, {{places[x].x, places[y].y}, {places[x + 1].x, places[y + 1].y}},
                       {{uvs[x].x, uvs[y].y}, {uvs[x + 1].x, uvs[y + 1].y}}, 0, ToColor32(color));
}

void Image::PopulateTiled(Mesh& mesh) const {
    const Rect area = GetNode().Area();
    const vec2 size = area.Size();
    vec2 tile = vec2(sprite->width, sprite->height) / pixelsPerUnit;
    constexpr float most = 100;  // tiles in one direction; smaller ones could not be told apart
    tile = glm::max(tile, size / most);
    for (float y = 0; y < size.y; y += tile.y)
        for (float x = 0; x < size.x; x += tile.x) {
            const vec2 from(x, y), shown = glm::min(tile, size - from);
            AddPicture(mesh, {area.min + from, area.min + from + shown}, {vec2(0), shown / tile}, 0, ToColor32(color));
        }
}

void RawImage::Fields(FieldList& f) {
    Graphic::Fields(f);
    FIELDS(f, Optional(texture), uvRect, radius);
}
const Material& RawImage::UsualMaterial() const {
    return PictureMaterial(radius);
}
void RawImage::Populate(Mesh& mesh) {
    AddPicture(mesh, GetNode().Area(), uvRect, radius, ToColor32(color));
}

}  // namespace engine
