#include "game/stage/scenery.h"

#include <glm/geometric.hpp>

#include "engine/base/random.h"

template struct engine::Registered<Durazi::Mood>;
template struct engine::Registered<Durazi::Sky>;
template struct engine::Registered<Durazi::Floor>;
template struct engine::Registered<Durazi::Skyline>;
template struct engine::Registered<Durazi::SpectrumWalls>;

namespace Durazi {

// Smooth things are computed at the corners of a grid: that costs nothing for each pixel.
template <class Corner>
static void AddGrid(Mesh& mesh, int columns, int rows, Corner&& corner) {
    for (int y = 0; y < rows; ++y)
        for (int x = 0; x < columns; ++x)
            mesh.AddQuad(corner(x, y), corner(x, y + 1), corner(x + 1, y + 1), corner(x + 1, y));
}
static float FinerInTheMiddle(int column, int columns) {  // -1 to 1
    const float t = float(column) / float(columns) * 2 - 1;
    return t * (.25f + .75f * t * t);
}

void Mood::Fields(FieldList& f) {
    FIELDS(f, haze, night, zenith, sun, sunCore, halo, ground, lane);
}
vec3 Mood::SkyAt(vec3 direction) const {
    const float height = std::max(direction.y, 0.f);
    const float fromSun = glm::length(vec2(direction.x, (direction.y - .03f) * 1.26f));
    vec3 c = glm::mix(vec3(haze), vec3(night), glm::smoothstep(0.f, .3f, height));
    c = glm::mix(c, vec3(zenith), glm::smoothstep(.2f, .6f, height));
    return c + vec3(sun) * std::exp(-fromSun * 5.5f) * .5f + vec3(sunCore) * std::exp(-fromSun * 15) * .42f +
           vec3(halo) * std::exp(-fromSun * 2.3f) * .2f;
}

void Sky::Fields(FieldList& f) {
    Renderer::Fields(f);
    FIELDS(f, mood);
}
void Sky::OnCreate() {
    constexpr int columns = 28, rows = 14;
    constexpr float far = 250, halfTurn = 1.05f, highest = .75f;  // metres, radians
    AddGrid(mesh_, columns, rows, [&](int x, int y) {
        const float turn = halfTurn * FinerInTheMiddle(x, columns);
        const float rise = -.02f + std::pow(float(y) / rows, 1.7f) * highest;
        const vec3 direction(std::sin(turn) * std::cos(rise), std::sin(rise), std::cos(turn) * std::cos(rise));
        return Vertex{direction * far, ToColor32(vec4(mood->SkyAt(direction), 1)), {}, {}, {}};
    });
}
void Sky::Draw(DrawList& list) {
    static const Material behindAll("Color", Material::opaque + 400);
    AddItem(list, mesh_, behindAll);
}

void Floor::Fields(FieldList& f) {
    Renderer::Fields(f);
    FIELDS(f, mood, laneWidth);
}
void Floor::OnCreate() {
    constexpr int columns = 24, rows = 20;
    constexpr float halfWidth = 230, length = 210, eyeHeight = 3;
    AddGrid(mesh_, columns, rows, [&](int x, int y) {
        const vec2 at(halfWidth * FinerInTheMiddle(x, columns), std::pow(float(y) / rows, 2.4f) * length);
        vec3 mirrored = glm::normalize(vec3(at.x, eyeHeight, at.y));
        const float far = glm::clamp(at.y / 110, 0.f, 1.f);
        vec3 c = glm::mix(vec3(mood->ground), mood->SkyAt({mirrored.x, 0, mirrored.z}), far * far);
        c += mood->SkyAt(mirrored) * std::exp(-std::abs(at.x) * .16f) * .24f;
        if (std::abs(at.x) < laneWidth / 2) c += vec3(mood->lane) * .35f;
        return Vertex{{at.x, 0, at.y}, ToColor32(vec4(c, .84f + .16f * far)), {}, {}, {}};
    });
}
void Floor::Draw(DrawList& list) {
    static const Material glass("Color");
    AddItem(list, mesh_, glass);
}

void Skyline::Fields(FieldList& f) {
    Renderer::Fields(f);
    FIELDS(f, towers, colors);
}
void Skyline::OnCreate() {
    Random random(12);
    auto between = [&](double a, double b) { return float(random.Between(a, b)); };
    for (int i = 0; i < towers; ++i) {
        const float side = i % 2 ? 1 : -1, z = 14 + float(i / 2) * 2.6f;
        const vec3 at(side * (14 + between(0, 17)), 0, z);
        const float half = between(.8, 1.7);
        const float height = between(1.5, 6) + z * .07f;
        const vec4 color = colors.empty() ? vec4(1) : colors[size_t(i / 2) % colors.size()];
        AddBox(mesh_, at - vec3(half, 0, half), at + vec3(half, height, half), ToColor32(color));
    }
}
void Skyline::Draw(DrawList& list) {
    static const Material towers = [] {
        Material m("Lit", Material::opaque);
        m.values["foot"] = vec4(1);  // they melt into the floor
        return m;
    }();
    AddItem(list, mesh_, towers);
}

void SpectrumWalls::Fields(FieldList& f) {
    Renderer::Fields(f);
    FIELDS(f, bars, left, right, foot);
}
float SpectrumWalls::LevelOf(int bar, bool isRight) const {
    if (!levels.empty()) return levels[std::min(size_t(bar), levels.size() - 1)];
    const auto time = float(Frames().Time()), i = float(bar + (isRight ? 17 : 0));
    return .12f + .88f * std::abs(std::sin(i * .9f + time * 3) * .5f + std::sin(i * .37f - time * 2 + 1) * .35f +
                                  std::sin(i * 2.3f + time * 5) * .15f);
}
void SpectrumWalls::Draw(DrawList& list) {
    static const Material shape("Shape"), glow("Glow");
    constexpr float width = .18f;
    bars_.Clear();
    lights_.Clear();
    for (int i = bars - 1; i >= 0; --i)  // from far to near
        for (const bool isRight : {false, true}) {
            const vec4& color = isRight ? right : left;
            const float height = LevelOf(i, isRight) * (1.5f + float(i) * .045f);
            const vec3 at((isRight ? 1.f : -1.f) * (5.6f + .0012f * float(i * i)), 0, 2.2f + float(i) * .9f);
            const size_t first = bars_.vertices.size();
            AddShape(bars_, at - vec3(width / 2, 0, 0), {width, 0, 0}, {0, height, 0},
                     {.radii = vec4(width / 2), .light = true}, {});
            for (size_t k = first; k < bars_.vertices.size(); ++k) {
                const float rise = glm::clamp(bars_.vertices[k].position.y / height, 0.f, 1.f);
                bars_.vertices[k].color = ToColor32(glm::mix(foot, color, rise));
            }
            auto corner = [&](float x, float y) {
                return Vertex{
                    at + vec3(0, height, 0), ToColor32(WithAlpha(color, .38f)), {x, y, 0, 0}, {.55f, .55f, 0, 0}, {}};
            };
            lights_.AddQuad(corner(-1, -1), corner(-1, 1), corner(1, 1), corner(1, -1));
        }
    AddItem(list, bars_, shape);
    AddItem(list, lights_, glow);
}

}  // namespace Durazi
