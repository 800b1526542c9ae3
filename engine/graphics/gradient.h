// Colours along a way, for shapes, texts and whatever else gets more than one.
#pragma once
#include "engine/objects/geometry.h"

namespace engine {

// Designer files write its colours, evenly spaced: [#2EE6FF #FFFFFF80 #FF4F9A]. Or they give each its place:
//     { colors: [[#2EE6FF 0] [#FF4F9A 0.3]]  alphas: [[0 0] [1 0.5]]  mode: Fixed }
struct Gradient {
    struct ColorKey {
        vec4 color{1};  // without its alpha
        float time = 0;
        void Fields(FieldList& f) { FIELDS(f, color, time); }
        bool operator==(const ColorKey&) const = default;
    };
    struct AlphaKey {
        float alpha = 1, time = 0;
        void Fields(FieldList& f) { FIELDS(f, alpha, time); }
        bool operator==(const AlphaKey&) const = default;
    };
    enum class Mode {
        Blend,
        Fixed  // a key's colour reaches back to the key before it
    };
    static constexpr size_t mostKeys = 8;  // as many as shaders take

    std::vector<ColorKey> colors;  // keys ascend by time, which is from 0 to 1
    std::vector<AlphaKey> alphas;  // none: opaque
    Mode mode = Mode::Blend;

    Gradient() = default;
    Gradient(std::span<const vec4> evenlySpaced);
    Gradient(std::initializer_list<vec4> evenlySpaced)
        : Gradient(std::span(evenlySpaced.begin(), evenlySpaced.size())) {}
    void Fields(FieldList& f) { FIELDS(f, colors, alphas, mode); }
    void Loaded() const;
    void ReadList(Reader&, const Value&);
    bool operator==(const Gradient&) const = default;

    bool IsEmpty() const { return colors.empty() && alphas.empty(); }
    vec4 At(float time) const;
};

}  // namespace engine
