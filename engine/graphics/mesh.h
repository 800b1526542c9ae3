// Triangles, in the one vertex format that interface, notes, particles, lines and solids share.
#pragma once
#include <vector>

#include "engine/graphics/color.h"

namespace engine {

struct Vertex {
    vec3 position{0};
    Color32 color;
    vec4 uv0{0};          // xy: place in the texture
    vec4 uv1{0}, uv2{0};  // up to the shader; solids keep their normal in uv1
};

struct Mesh {
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;

    bool IsEmpty() const { return indices.empty(); }
    void Clear();
    void AddTriangle(const Vertex& a, const Vertex& b, const Vertex& c);
    void AddQuad(const Vertex& a, const Vertex& b, const Vertex& c, const Vertex& d);  // corners in order
    void Append(const Mesh& other);
};

// Solids with normals, for materials that know light. `a` and `b` are the ends of the capsule's axis.
void AddBox(Mesh&, vec3 min, vec3 max, Color32 color);
void AddCapsule(Mesh&, vec3 a, vec3 b, float radiusA, float radiusB, Color32 color);

// A flat rounded form in the plane of `right` and `up`, whose edges the shader keeps smooth at any size.
struct ShapeStyle {
    bool diamond = false;  // its tips touch the middles of the sides
    vec4 radii{0};        // of the corners: bottom left, top left, top right, bottom right; a diamond's: left, top, ...
    float stroke = 0;     // width of the outline; 0: filled
    float soft = 0;       // width of the edge's fade; 0: one pixel of the screen
    bool inward = false;  // the fade stays inside the outline
    bool light = false;   // adds light instead of covering
};
void AddShape(Mesh&, vec3 corner, vec3 right, vec3 up, const ShapeStyle&, Color32 color);
void AddShape(Mesh&, const Rect&, const ShapeStyle&, Color32 color);

// Cuts the triangles at a line of the xy plane: x * line.x + y * line.y + line.z = 0.
enum class Cut { KeepPositiveSide, KeepBothSides };
void CutAlong(Mesh&, vec3 line, Cut);

// Multiplies the colours by a gradient over an area, from its top to its bottom or from left to right. The
// colours are evenly spaced; none leaves the mesh alone.
void ColorAlong(Mesh&, const Rect& area, std::span<const vec4> colors, bool across);

}  // namespace engine
