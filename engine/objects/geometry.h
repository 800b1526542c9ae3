// Vectors, rotations, rectangles and colours, and how data files write them: [x y z], or { x: 1 }, or #2EE6FF.
// Left-handed: x right, y up, z away from the viewer.
#pragma once
#include <glm/ext/quaternion_float.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

#include "engine/objects/fields.h"

namespace engine {

using glm::mat4;
using glm::quat;
using glm::vec2;
using glm::vec3;
using glm::vec4;  // also a colour: red, green, blue, alpha from 0 to 1

struct Rect {
    vec2 min{0}, max{0};

    vec2 Size() const { return max - min; }
    vec2 Center() const { return (min + max) * .5f; }
    void Fields(FieldList& f) { FIELDS(f, min, max); }
};

// Degrees around x, y and z, applied in the order z, x, y. Read back, each angle is from 0 up to 360.
quat RotationFromEuler(vec3 degrees);
vec3 EulerFromRotation(quat rotation);

template <int n>
const FieldList& VectorFields() {
    static const FieldList all = [] {
        glm::vec<n, float> v;
        FieldList f(&v);
        for (int i = 0; i < n; ++i) f(std::string_view("xyzw").substr(i, 1), v[i]);
        return f;
    }();
    return all;
}
template <int n>
struct KindOf<glm::vec<n, float>> {
    static constexpr Kind value{.form = Kind::Record, .size = n * 4, .fields = VectorFields<n>};
};
// A colour as red, green, blue and perhaps alpha in hexadecimal digits: #2EE6FF, #2EE6FF80. False: it is none.
bool ReadHexColor(vec4& color, std::string_view text);
template <>
struct KindOf<vec4> {
    static constexpr Kind value{
        .form = Kind::Record, .size = 16, .fields = VectorFields<4>, .fromWord = [](void* to, std::string_view text) {
            return ReadHexColor(*static_cast<vec4*>(to), text);
        }};
};
template <>
struct KindOf<quat> {
    static constexpr Kind value{.form = Kind::Record, .size = 16, .fields = VectorFields<4>};  // x y z w
};

}  // namespace engine
