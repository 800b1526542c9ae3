#include "engine/ui/image.h"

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

}  // namespace

void Image::Fields(FieldList& f) {
    Fillable::Fields(f);
    FIELDS(f, Optional(sprite), type, preserveAspect, useSpriteMesh, radius, pixelsPerUnit);
}
const Material& Image::UsualMaterial() const {
    static const Material& plain = InterfaceMaterial("Plain");
    const float rounding = type == ImageType::Simple ? radius : 0;
    return sprite || rounding > 0 ? PictureMaterial(rounding) : plain;  // most are plain, and some cover the screen
}

Rect Image::DrawingArea() const {
    Rect area = GetNode().Area();
    if (!sprite || type == ImageType::Tiled || area.Size().x <= 0 || area.Size().y <= 0) return area;
    const vec4& padding = sprite->form.padding;
    vec2 unit(1 / pixelsPerUnit);  // of one pixel
    if (type != ImageType::Sliced) {
        unit = area.Size() / sprite->SpriteSize();
        const vec2 shown = preserveAspect ? std::min(unit.x, unit.y) / unit : vec2(1);
        area = {area.min * shown, area.max * shown};
        unit *= shown;
    }
    return {area.min + vec2(padding) * unit, area.max - vec2(padding.z, padding.w) * unit};
}

void Image::Populate(Mesh& mesh) {
    const Rect area = DrawingArea();
    if (type == ImageType::Sliced && sprite) return PopulateSliced(mesh, area);
    if (type == ImageType::Tiled && sprite) return PopulateTiled(mesh, area);
    const bool isSimple = type == ImageType::Simple;
    if (isSimple && useSpriteMesh && sprite && !sprite->form.triangles.empty()) return PopulateSpriteMesh(mesh, area);
    AddPicture(mesh, area, sprite ? sprite->SpriteUv() : Rect{vec2(0), vec2(1)}, isSimple ? radius : 0,
               ToColor32(color));
    if (type == ImageType::Filled) KeepFilled(mesh, area);
}

void Image::PopulateSpriteMesh(Mesh& mesh, const Rect& area) const {
    const vec2 pixels(sprite->width, sprite->height);
    const Rect uv = sprite->SpriteUv();
    for (vec2 place : sprite->form.vertices) {
        const vec2 at = place / pixels, share = (at - uv.min) / uv.Size();
        mesh.vertices.push_back(
            {vec3(glm::mix(area.min, area.max, share), 0), ToColor32(color), vec4(at, 0, 0), {}, {}});
    }
    mesh.indices.assign(sprite->form.triangles.begin(), sprite->form.triangles.end());
}

void Image::PopulateSliced(Mesh& mesh, const Rect& area) const {
    const Rect uv = sprite->SpriteUv();
    const vec4& border = sprite->form.border;
    const vec2 pixels(sprite->width, sprite->height), low(border.x, border.y), high(border.z, border.w);
    const vec2 wanted = (low + high) / pixelsPerUnit, size = area.Size();
    vec2 shrink(1);  // borders that do not fit get narrower together
    for (int axis : {0, 1})
        if (wanted[axis] > size[axis]) shrink[axis] = size[axis] / wanted[axis];
    const std::array places{area.min, area.min + low / pixelsPerUnit * shrink, area.max - high / pixelsPerUnit * shrink,
                            area.max};
    const std::array uvs{uv.min, uv.min + low / pixels, uv.max - high / pixels, uv.max};
    for (size_t y = 0; y < 3; ++y)
        for (size_t x = 0; x < 3; ++x)
            AddPicture(mesh, {{places[x].x, places[y].y}, {places[x + 1].x, places[y + 1].y}},
                       {{uvs[x].x, uvs[y].y}, {uvs[x + 1].x, uvs[y + 1].y}}, 0, ToColor32(color));
}

void Image::PopulateTiled(Mesh& mesh, const Rect& area) const {
    const Rect uv = sprite->SpriteUv();
    const vec2 size = area.Size();
    vec2 tile = sprite->SpriteSize() / pixelsPerUnit;
    constexpr float most = 100;  // tiles in one direction; smaller ones could not be told apart
    tile = glm::max(tile, size / most);
    for (float y = 0; y < size.y; y += tile.y)
        for (float x = 0; x < size.x; x += tile.x) {
            const vec2 from(x, y), shown = glm::min(tile, size - from);
            AddPicture(mesh, {area.min + from, area.min + from + shown}, {uv.min, uv.min + shown / tile * uv.Size()}, 0,
                       ToColor32(color));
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
