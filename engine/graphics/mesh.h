// Triangles, in the one vertex format that interface, notes, particles, lines and solids share.
#pragma once
#include <vector>

#include "engine/graphics/color.h"
#include "engine/graphics/gradient.h"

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

// How round the corners of a shape are: bottom left, top left, top right, bottom right. Of a diamond's tips: bottom,
// left, top, right. One number stands for all four.
struct Radii : vec4 {
    Radii(float all = 0) : vec4(all) {}
    Radii(const vec4& each) : vec4(each) {}
};
template <>
struct KindOf<Radii> {
    static bool ReadOne(void* radii, std::string_view number);
    static constexpr Kind value{.form = Kind::Record, .size = 16, .fields = VectorFields<4>, .fromWord = ReadOne};
};

// A flat rounded form in the plane of `right` and `up`, whose edges the shader keeps smooth at any size.
struct ShapeStyle {
    bool diamond = false;  // its tips touch the middles of the sides
    Radii radii = 0;
    float stroke = 0;     // width of the outline; 0: filled
    float soft = 0;       // width of the edge's fade; 0: one pixel of the screen
    bool inward = false;  // the fade stays inside the outline
    bool light = false;   // adds light instead of covering
};
void AddShape(Mesh&, vec3 corner, vec3 right, vec3 up, const ShapeStyle&, Color32 color);
void AddShape(Mesh&, const Rect&, const ShapeStyle&, Color32 color);
// Lets the shaders of shapes draw one in the area, on whatever triangles these are the corners of.
void FormShape(std::span<Vertex>, const Rect& area, const ShapeStyle&);

// Cuts the triangles at a line of the xy plane: x * line.x + y * line.y + line.z = 0.
enum class Cut { KeepPositiveSide, KeepBothSides };
void CutAlong(Mesh&, vec3 line, Cut);

// Multiplies the colours by a gradient that reaches over an area; an empty one leaves the mesh alone. It runs from left
// to right, turned counter-clockwise by these degrees.
constexpr float downwards = -90;
void ColorAlong(Mesh&, const Rect& area, const Gradient&, float rotation = downwards);

}  // namespace engine
