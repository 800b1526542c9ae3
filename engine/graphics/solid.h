// Solids with flat sides, cut like stones: gems, shards, stars, boxes.
#pragma once
#include "engine/graphics/renderer.h"

namespace engine {

// Convex parts that may run into each other. A cut says where its plane crosses the three axes, 0 if it never does: a
// cube is [0.5 0 0] [0 0.5 0] [0 0 0.5].
class Solid final : public Object {
public:
    struct Part {
        std::vector<vec3> cuts;    // each also cuts all its mirror images
        std::vector<vec3> breaks;  // these cut only once
        vec3 at{0};
        vec4 color{1};
        float clear = 0;  // how much light plays inside
        void Fields(FieldList& f) { FIELDS(f, cuts, breaks, at, color, clear); }
    };
    std::vector<Part> parts;
    void Fields(FieldList& f) override { FIELDS(f, parts); }
    void Loaded() override;

    struct Corner {
        vec3 at;
        vec3 beyond;  // the normal on the other side of the edge that begins here
    };
    struct Side {
        std::vector<Corner> corners;
        vec3 normal, middle;
        vec4 color;
        float clear;
    };
    const std::vector<Side>& Sides() const { return sides_; }

private:
    std::vector<Side> sides_;
};

// Lit by two lights of its own, whatever the world has. Its outline is smooth without samples.
class SolidRenderer final : public Renderer {
public:
    Asset<Solid> solid;
    vec4 shade{.27f, .14f, .7f, 1};  // its colour away from the light
    float shines = 0;                // 1: is nothing but light
    float glints = 1;                // size of the flash when a side throws the light at the viewer; 0: none
    void Fields(FieldList&) override;
    void Draw(DrawList&) override;

private:
    void AddSide(const Solid::Side& side, const glm::mat3& turn, const glm::mat3& turnNormal, vec3 eye, float pixel);
    void AddGlint(vec3 at, float strength, float size);
    Mesh faces_, edges_, glints_;
};

}  // namespace engine
