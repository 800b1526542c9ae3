// A colour in eight bits a channel, as vertices and pictures carry it.
#pragma once
#include <cmath>
#include <cstdint>

#include "engine/objects/geometry.h"

namespace engine {

struct Color32 {
    uint8_t r = 255, g = 255, b = 255, a = 255;
    bool operator==(const Color32&) const = default;
};

inline uint8_t ToByte(float channel) {
    return uint8_t(std::nearbyint(glm::clamp(channel, 0.f, 1.f) * 255.f));  // halves go to the even number
}
inline Color32 ToColor32(const vec4& c) {
    return {ToByte(c.r), ToByte(c.g), ToByte(c.b), ToByte(c.a)};
}
inline vec4 ToColor(Color32 c) {
    return vec4(c.r, c.g, c.b, c.a) / 255.f;
}
inline vec4 WithAlpha(const vec4& c, float alpha) {
    return {c.r, c.g, c.b, alpha};
}
inline Color32 operator*(Color32 a, Color32 b) {
    auto multiply = [](int x, int y) { return uint8_t((x * y + 127) / 255); };
    return {multiply(a.r, b.r), multiply(a.g, b.g), multiply(a.b, b.b), multiply(a.a, b.a)};
}
inline Color32 Mix(Color32 a, Color32 b, float t) {
    auto mix = [t](int x, int y) { return uint8_t(float(x) + float(y - x) * t + .5f); };
    return {mix(a.r, b.r), mix(a.g, b.g), mix(a.b, b.b), mix(a.a, b.a)};
}

}  // namespace engine
