#include "engine/graphics/renderer.h"

#include <glm/geometric.hpp>
#include <numbers>

template struct engine::Registered<engine::SpriteRenderer>;
template struct engine::Registered<engine::LineRenderer>;
template struct engine::Registered<engine::MeshRenderer>;
template struct engine::Registered<engine::ShapeRenderer>;

namespace engine {

void Renderer::Fields(FieldList& f) {
    FIELDS(f, Optional(material), color, sortingOrder);
}
void Renderer::AddItem(DrawList& list, const Mesh& mesh, const Material& usual, const Texture* texture,
                       const mat4* place) {
    const Node& node = GetNode();
    const Material& shown = material ? *material : usual;
    if (color.a <= 0 && !shown.IsOpaque()) return;  // it would cost as much as if it were seen
    list.items.push_back({.mesh = &mesh,
                          .material = &shown,
                          .texture = texture,
                          .overrides = overrides.get(),
                          .place = place ? *place : node.ToWorld(),
                          .layer = LayerMask(1) << node.layer,
                          .order = sortingOrder,
                          .tint = ToColor32(color),
                          .isMirrored = shown.closed && glm::determinant(node.ToWorld()) < 0});
}

void SpriteRenderer::Fields(FieldList& f) {
    Renderer::Fields(f);
    FIELDS(f, Optional(sprite), pixelsPerUnit);
}
void SpriteRenderer::Draw(DrawList& list) {
    static const Material image("Image");
    if (!sprite) return;
    const vec4& padding = sprite->form.padding;
    const vec2 size = sprite->SpriteSize(), origin = size * sprite->form.pivot;
    const Rect uv = sprite->SpriteUv(), area{vec2(padding) - origin, size - vec2(padding.z, padding.w) - origin};
    mesh_.Clear();
    auto corner = [&](float x, float y) {
        const vec2 t(x, y);
        return Vertex{vec3(glm::mix(area.min, area.max, t) / pixelsPerUnit, 0),
                      {},
                      vec4(glm::mix(uv.min, uv.max, t), 0, 0),
                      {},
                      {}};
    };
    mesh_.AddQuad(corner(0, 0), corner(0, 1), corner(1, 1), corner(1, 0));
    AddItem(list, mesh_, image, sprite.get());
}

void LineRenderer::Fields(FieldList& f) {
    Renderer::Fields(f);
    FIELDS(f, points, startWidth, endWidth, startColor, endColor, soft, light, ends);
}

// Moves the end of a way so far towards its neighbour, but not beyond their middle.
static void Shorten(vec3& end, vec3 next, float by) {
    const float length = glm::distance(end, next);
    if (length > 0) end += (next - end) * std::min(by / length, .499f);
}

void LineRenderer::Draw(DrawList& list) {
    static const Material line("Line");
    const mat4 place = GetNode().ToWorld();
    mat4 origin(1);  // only moved, not turned; what is drawn over what follows from its place
    origin[3] = place[3];
    std::vector<vec3> way;
    for (vec3 p : points) way.push_back(vec3(place * vec4(p, 1) - place[3]));
    if (ends == LineEnds::RoundInside && way.size() > 1) {
        Shorten(way.front(), way[1], startWidth / 2);
        Shorten(way.back(), way[way.size() - 2], endWidth / 2);
    }
    float length = 0, passed = 0;
    for (size_t i = 1; i < way.size(); ++i) length += glm::distance(way[i - 1], way[i]);
    mesh_.Clear();
    if (length <= 0) return;

    for (size_t i = 0; i < way.size(); ++i) {
        if (i > 0) passed += glm::distance(way[i - 1], way[i]);
        // At a bend both pieces share one edge, so that light does not add up there.
        const vec3 along = way[std::min(i + 1, way.size() - 1)] - way[i > 0 ? i - 1 : 0];
        const float t = passed / length, halfWidth = glm::mix(startWidth, endWidth, t) / 2;
        const vec3 direction = glm::length(along) > 0 ? glm::normalize(along) : vec3(0, 1, 0);
        if (ends != LineEnds::Flat && i == 0) AddEnd(way[i], -direction, halfWidth, t);
        AddEdge(way[i], direction, halfWidth, t);
        if (ends != LineEnds::Flat && i + 1 == way.size()) AddEnd(way[i], direction, halfWidth, t);
    }
    for (auto n = 2u; n < mesh_.vertices.size(); n += 2)
        mesh_.indices.insert(mesh_.indices.end(), {n - 2, n - 1, n + 1, n - 2, n + 1, n});
    AddItem(list, mesh_, line, nullptr, &origin);
}

void LineRenderer::AddEdge(vec3 at, vec3 direction, float halfWidth, float t) {
    const Color32 color = ToColor32(glm::mix(startColor, endColor, t));
    for (float side : {-1.f, 1.f})
        mesh_.vertices.push_back({at, color, {side, t, 0, 0}, {direction, halfWidth}, {float(light), soft, 0, 0}});
}
void LineRenderer::AddEnd(vec3 at, vec3 outwards, float halfWidth, float t) {
    constexpr int steps = 8;
    for (int i = 1; i <= steps; ++i) {
        const bool isFirst = t == 0;  // its tip comes first
        const float turn = float(isFirst ? steps + 1 - i : i) / (steps + 1) * std::numbers::pi_v<float> / 2;
        AddEdge(at + outwards * (halfWidth * std::sin(turn)), isFirst ? -outwards : outwards,
                halfWidth * std::cos(turn), t);
    }
}

void MeshRenderer::Draw(DrawList& list) {
    static const Material lit("Lit", Material::opaque);
    AddItem(list, mesh, lit, texture.get());
}

void ShapeRenderer::Fields(FieldList& f) {
    Renderer::Fields(f);
    FIELDS(f, form, size, radius, stroke, soft, colors, light);
}
void ShapeRenderer::Draw(DrawList& list) {
    static const Material lit("Lit", Material::opaque), rounded("Shape"), diamond("Diamond"), glow("Glow");
    const vec3 half = size / 2.f;
    const Rect area{vec2(-half), vec2(half)};
    mesh_.Clear();
    ShapeStyle style{.diamond = form == Form::Diamond, .soft = soft, .light = light};
    switch (form) {
        case Form::Box:
            AddBox(mesh_, -half, half, {});
            break;
        case Form::Capsule: {
            const float end = half.x, reach = std::max(half.y - end, 0.f);
            AddCapsule(mesh_, {0, -reach, 0}, {0, reach, 0}, end, end, {});
            break;
        }
        case Form::Ring:
            style.stroke = stroke;
            [[fallthrough]];
        case Form::Disc:
            style.radii = vec4(std::min(half.x, half.y));
            AddShape(mesh_, area, style, {});
            break;
        case Form::Diamond:
            style.stroke = stroke;
            style.radii = vec4(radius);
            AddShape(mesh_, area, style, {});
            break;
        case Form::Glow: {
            auto corner = [half](float x, float y) {
                return Vertex{{half.x * x, half.y * y, 0}, {}, {x, y, 0, 0}, {}, {}};
            };
            mesh_.AddQuad(corner(-1, -1), corner(-1, 1), corner(1, 1), corner(1, -1));
            break;
        }
    }
    ColorAlong(mesh_, area, colors);
    const bool isSolid = form == Form::Box || form == Form::Capsule;
    AddItem(list, mesh_, isSolid ? lit : form == Form::Diamond ? diamond : form == Form::Glow ? glow : rounded);
}

}  // namespace engine
