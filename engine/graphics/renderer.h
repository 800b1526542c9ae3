// What stands in the world: sprites, lines, solids and flat shapes.
#pragma once
#include "engine/graphics/drawable.h"

namespace engine {

class Renderer : public Drawable {
public:
    void Fields(FieldList&) override;

    Asset<Material> material;             // none: the usual one of its kind
    vec4 color{1};                        // multiplies the colours of its mesh
    int sortingOrder = 0;                 // among those of the same queue; smaller is drawn earlier
    std::shared_ptr<Material> overrides;  // values that it alone changes of its material

protected:
    void AddItem(DrawList&, const Mesh&, const Material& usual, const Texture* = nullptr, const mat4* place = nullptr);
};

class SpriteRenderer : public Renderer {
public:
    void Fields(FieldList&) override;
    void Draw(DrawList&) override;
    Asset<Texture> sprite;
    float pixelsPerUnit = 100;

private:
    Mesh mesh_;
};

enum class LineEnds { Flat, Round, RoundInside };  // half discs beyond the last points, or before them

// A ribbon through two or more points that always shows its broad side.
class LineRenderer : public Renderer {
public:
    void Fields(FieldList&) override;
    void Draw(DrawList&) override;
    std::vector<vec3> points{vec3(0), vec3(0, 1, 0)};  // in the node's own space
    float startWidth = .1f, endWidth = .1f;
    vec4 startColor{1}, endColor{1};
    float soft = 0;      // how much of its width fades out, 0 to 1
    bool light = false;  // adds light instead of covering
    LineEnds ends = LineEnds::Flat;

private:
    void AddEdge(vec3 at, vec3 direction, float halfWidth, float t);  // t: share of the line's length
    void AddEnd(vec3 at, vec3 outwards, float halfWidth, float t);
    Mesh mesh_;
};

class MeshRenderer : public Renderer {  // code fills its mesh
public:
    void Draw(DrawList&) override;
    Mesh mesh;
    Asset<Texture> texture;
};

enum class Form { Box, Capsule, Disc, Ring, Diamond, Glow };

class ShapeRenderer : public Renderer {
public:
    void Fields(FieldList&) override;
    void Draw(DrawList&) override;
    Form form = Form::Box;
    vec3 size{1};        // a capsule stands upright; the others, from Disc on, are flat and face backwards
    float radius = 0;    // of a diamond's tips
    float stroke = .1f;  // width of the ring; a diamond with 0 is filled
    float soft = 0;      // width of the edge's fade; 0: one pixel of the screen
    Gradient colors;     // from top to bottom
    bool light = false;  // adds light instead of covering

private:
    Mesh mesh_;
};

}  // namespace engine
