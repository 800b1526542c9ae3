#include "engine/graphics/mesh.h"

#include <algorithm>
#include <charconv>
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>
#include <glm/trigonometric.hpp>
#include <numbers>

namespace engine {

void Mesh::Clear() {
    vertices.clear();
    indices.clear();
}
void Mesh::AddTriangle(const Vertex& a, const Vertex& b, const Vertex& c) {
    const auto n = uint32_t(vertices.size());
    vertices.insert(vertices.end(), {a, b, c});
    indices.insert(indices.end(), {n, n + 1, n + 2});
}
void Mesh::AddQuad(const Vertex& a, const Vertex& b, const Vertex& c, const Vertex& d) {
    const auto n = uint32_t(vertices.size());
    vertices.insert(vertices.end(), {a, b, c, d});
    indices.insert(indices.end(), {n, n + 1, n + 2, n, n + 2, n + 3});
}
void Mesh::Append(const Mesh& other) {
    const auto n = uint32_t(vertices.size());
    vertices.insert(vertices.end(), other.vertices.begin(), other.vertices.end());
    for (uint32_t index : other.indices) indices.push_back(n + index);
}

void AddBox(Mesh& mesh, vec3 min, vec3 max, Color32 color) {
    const vec3 size = max - min;
    for (int axis = 0; axis < 3; ++axis)
        for (float side : {0.f, 1.f}) {
            vec3 normal(0), u(0), v(0);
            normal[axis] = side * 2 - 1;
            u[(axis + 1) % 3] = side;  // so that all sides turn their fronts outwards
            u[(axis + 2) % 3] = 1 - side;
            v = vec3(1) - u;
            v[axis] = 0;
            auto corner = [&](vec3 at) {
                at[axis] = side;
                return Vertex{min + at * size, color, {0, at.y, 0, 0}, {normal, 0}, {}};
            };
            mesh.AddQuad(corner(vec3(0)), corner(u), corner(u + v), corner(v));
        }
}

void AddCapsule(Mesh& mesh, vec3 a, vec3 b, float radiusA, float radiusB, Color32 color) {
    constexpr int around = 16, ringsAtEnd = 5;  // from the pole to the widest ring
    const float length = glm::length(b - a);
    const vec3 axis = length > 1e-5f ? (b - a) / length : vec3(0, 1, 0);
    const vec3 u = glm::normalize(glm::cross(axis, std::abs(axis.y) < .9f ? vec3(0, 1, 0) : vec3(1, 0, 0)));
    const vec3 v = glm::cross(axis, u);
    const auto base = uint32_t(mesh.vertices.size());
    for (int ring = 0; ring < 2 * ringsAtEnd; ++ring) {
        const bool atA = ring < ringsAtEnd;
        const float angle = float(atA ? ring : ring - 1) / (2 * ringsAtEnd - 2) * std::numbers::pi_v<float>;
        for (int k = 0; k <= around; ++k) {
            const float turn = float(k) / around * 2 * std::numbers::pi_v<float>;
            const vec3 out = u * std::cos(turn) + v * std::sin(turn);
            const vec3 normal = out * std::sin(angle) - axis * std::cos(angle);
            mesh.vertices.push_back({(atA ? a : b) + normal * (atA ? radiusA : radiusB),
                                     color,
                                     {float(k) / around, atA ? 0 : 1, 0, 0},
                                     {normal, 0},
                                     {}});
        }
    }
    for (uint32_t ring = 0; ring + 1 < 2 * ringsAtEnd; ++ring)
        for (uint32_t k = 0; k < around; ++k) {
            const uint32_t p = base + ring * (around + 1) + k, q = p + around + 1;
            mesh.indices.insert(mesh.indices.end(), {p, q, q + 1, p, q + 1, p + 1});
        }
}

bool KindOf<Radii>::ReadOne(void* radii, std::string_view number) {
    float all = 0;
    const char* end = number.data() + number.size();
    if (std::from_chars(number.data(), end, all).ptr != end) return false;
    *static_cast<Radii*>(radii) = all;
    return true;
}

// The shader measures the distance to the outline in units of the longer side (of a diamond: half of it), with the
// shape lying wide. It reads: uv0.xy place in the texture, uv0.zw place in those units, uv1 radii, uv2 the aspect,
// the stroke, the softness and the flags.
void FormShape(std::span<Vertex> vertices, const Rect& area, const ShapeStyle& style) {
    const vec2 size = area.Size();
    const bool wide = size.x >= size.y;
    const float longer = std::max(size.x, size.y), unit = style.diamond ? longer / 2 : longer;
    vec4 radii = style.radii;
    if (!wide)
        radii = style.diamond ? vec4(radii.y, radii.x, radii.w, radii.z) : vec4(radii.x, radii.w, radii.z, radii.y);
    const float filled = 2;  // a stroke as wide as this never ends
    const vec4 form(std::min(size.x, size.y) / longer, style.stroke > 0 ? style.stroke / unit : filled,
                    style.soft / unit, float(style.light) + 2 * float(style.inward));
    const vec2 origin = style.diamond ? area.Center() : area.min;
    for (Vertex& v : vertices) {
        const vec2 place = (vec2(v.position) - origin) / unit;
        v.uv0 = vec4(v.uv0.x, v.uv0.y, wide ? place : vec2(place.y, place.x));
        v.uv1 = radii / unit;
        v.uv2 = form;
    }
}

// The triangles hug the shape, since empty pixels cost as much as full ones: a diamond is drawn by its tips, an outline
// as a ring.
static void AddShapeTriangles(Mesh& mesh, vec2 half, const ShapeStyle& style, Color32 color) {
    const float shorter = 2 * std::min(half.x, half.y), longer = 2 * std::max(half.x, half.y);
    std::array<vec2, 4> corners{vec2(-1, -1), {-1, 1}, {1, 1}, {1, -1}};
    float toSide = shorter / 2, cutOff = .3f;  // of a corner's radius, measured from the sides
    if (style.diamond) {
        corners = {vec2(-1, 0), {0, 1}, {1, 0}, {0, -1}};
        toSide = half.x * half.y / glm::length(half);
        cutOff = 1 - toSide / longer * 2;
    }
    const float grow =
        style.inward ? 0 : std::max(style.soft / 2, .05f * shorter);  // room for the outer half of the fade
    const vec4& radii = style.radii;
    const float roundest = std::min(std::max({radii.x, radii.y, radii.z, radii.w}), toSide);
    const float rim = style.stroke + style.soft + .001f * longer + roundest * cutOff;
    const vec2 outer = style.diamond ? half * (1 + grow / toSide) : half + grow;
    auto at = [&](vec2 p) { return Vertex{vec3(p, 0), color, vec4(p / half / 2.f + .5f, 0, 0), {}, {}}; };
    if (style.stroke <= 0 || rim > toSide * .7f) {
        mesh.AddQuad(at(corners[0] * outer), at(corners[1] * outer), at(corners[2] * outer), at(corners[3] * outer));
        return;
    }
    const vec2 inner = style.diamond ? half * (1 - rim / toSide) : half - rim;
    for (int i = 0; i < 4; ++i) {
        const vec2 p = corners[i], q = corners[(i + 1) % 4];
        mesh.AddQuad(at(p * outer), at(q * outer), at(q * inner), at(p * inner));
    }
}

void AddShape(Mesh& mesh, vec3 corner, vec3 right, vec3 up, const ShapeStyle& style, Color32 color) {
    const vec2 size(glm::length(right), glm::length(up)), half = size / 2.f;
    if (size.x <= 0 || size.y <= 0) return;
    const size_t first = mesh.vertices.size();
    AddShapeTriangles(mesh, half, style, color);
    const std::span added(mesh.vertices.begin() + ptrdiff_t(first), mesh.vertices.end());
    FormShape(added, {-half, half}, style);
    const vec3 x = right / size.x, y = up / size.y, middle = corner + (right + up) / 2.f;
    for (Vertex& v : added) v.position = middle + x * v.position.x + y * v.position.y;
}
void AddShape(Mesh& mesh, const Rect& area, const ShapeStyle& style, Color32 color) {
    const vec2 size = area.Size();
    AddShape(mesh, vec3(area.min, 0), vec3(size.x, 0, 0), vec3(0, size.y, 0), style, color);
}

static Vertex Mix(const Vertex& a, const Vertex& b, float t) {
    return {glm::mix(a.position, b.position, t), Mix(a.color, b.color, t), glm::mix(a.uv0, b.uv0, t),
            glm::mix(a.uv1, b.uv1, t), glm::mix(a.uv2, b.uv2, t)};
}

void CutAlong(Mesh& mesh, vec3 line, Cut cut) {
    auto side = [line](const Vertex& v) { return line.x * v.position.x + line.y * v.position.y + line.z; };
    bool anyIn = false, anyOut = false;
    for (const Vertex& v : mesh.vertices) {
        anyIn |= side(v) > 0;
        anyOut |= side(v) < 0;
    }
    if (!anyOut) return;
    if (!anyIn) {
        if (cut == Cut::KeepPositiveSide) mesh.Clear();
        return;
    }

    Mesh result;
    std::vector<Vertex> part;
    for (size_t i = 0; i < mesh.indices.size(); i += 3)
        for (float sign : {1.f, -1.f}) {
            if (sign < 0 && cut == Cut::KeepPositiveSide) break;
            part.clear();
            for (size_t k = 0; k < 3; ++k) {
                const Vertex& from = mesh.vertices[mesh.indices[i + k]];
                const Vertex& to = mesh.vertices[mesh.indices[i + (k + 1) % 3]];
                const float a = sign * side(from), b = sign * side(to);
                if (a >= 0) part.push_back(from);
                if ((a > 0 && b < 0) || (a < 0 && b > 0)) part.push_back(Mix(from, to, a / (a - b)));
            }
            for (size_t k = 2; k < part.size(); ++k) result.AddTriangle(part[0], part[k - 1], part[k]);
        }
    mesh = std::move(result);
}

void ColorAlong(Mesh& mesh, const Rect& area, const Gradient& gradient, float rotation) {
    if (gradient.IsEmpty()) return;
    const float turn = glm::radians(rotation);
    const vec2 way = glm::round(vec2(std::cos(turn), std::sin(turn)) * 1e6f) / 1e6f;  // exact at right angles
    const float length = std::max(glm::dot(glm::abs(way), area.Size()), 1e-6f);
    const vec3 line(way / length, .5f - glm::dot(way, area.Center()) / length);  // 0 where it begins, 1 where it ends
    auto timeAt = [line](const Vertex& v) { return line.x * v.position.x + line.y * v.position.y + line.z; };

    auto cutAt = [&](float time) {  // a colour in between needs vertices of its own
        if (time > 0 && time < 1) CutAlong(mesh, line - vec3(0, 0, time), Cut::KeepBothSides);
    };
    for (auto& key : gradient.colors) cutAt(key.time);
    for (auto& key : gradient.alphas) cutAt(key.time);
    if (gradient.mode == Gradient::Mode::Blend) {
        for (Vertex& v : mesh.vertices) v.color = v.color * ToColor32(gradient.At(timeAt(v)));
        return;
    }
    Mesh pieces;  // neighbours of different colours share no vertices
    for (size_t i = 0; i < mesh.indices.size(); i += 3) {
        std::array<Vertex, 3> corners;
        float time = 0;  // of its middle
        for (size_t k = 0; k < 3; ++k) {
            corners[k] = mesh.vertices[mesh.indices[i + k]];
            time += timeAt(corners[k]) / 3;
        }
        for (Vertex& v : corners) v.color = v.color * ToColor32(gradient.At(time));
        pieces.AddTriangle(corners[0], corners[1], corners[2]);
    }
    mesh = std::move(pieces);
}

}  // namespace engine
