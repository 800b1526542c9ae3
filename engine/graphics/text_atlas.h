// The letters of all languages, ready to be drawn at any size: one chain of fonts, one texture. Main thread.
#pragma once
#include <memory>
#include <string_view>
#include <unordered_map>

#include "engine/graphics/texture.h"

struct hb_font_t;

namespace engine {

enum class Font { Text, Heading };  // Heading: titles and numbers

struct AtlasGlyph {
    Rect area;     // in em, seen from the pen, y up
    Rect texture;  // in pixels of the atlas
    bool IsEmpty() const { return texture.min == texture.max; }
};

// A glyph is kept as distances to its outline, which stay crisp when they grow, and is made when first needed.
class TextAtlas {
public:
    static constexpr int em = 40, spread = 6;  // pixels of a letter's size, and how far the distances reach
    static constexpr int missingFace = -1;     // draws boxes: there is no font at all

    TextAtlas();
    ~TextAtlas();
    TextAtlas(const TextAtlas&) = delete;

    // The font that draws a character: the wanted one if it can, else the first that can. What every font has, such as
    // a space, stays with the letters before it.
    int FaceFor(char32_t character, Font wanted, int previous) const;
    hb_font_t* Shaper(int face) const;  // its unit is 1/64 pixel of the atlas
    const AtlasGlyph& Glyph(int face, uint32_t index);
    vec2 LineExtent(Font) const;  // above and below the baseline, in em

    const Texture& GetTexture() const { return *texture_; }
    // Glyphs stay where they are while this is the same.
    uint32_t Generation();

private:
    struct Face;
    bool Covers(int face, char32_t character) const;
    bool Grow();
    void Forget();

    std::vector<std::unique_ptr<Face>> faces_;
    std::unordered_map<uint64_t, AtlasGlyph> glyphs_;
    std::shared_ptr<Texture> texture_;
    std::vector<std::shared_ptr<Texture>> outgrown_;  // what this frame has drawn before may still use them
    int penX_ = 1, penY_ = 1, rowHeight_ = 0;
    uint32_t generation_ = 1;
    bool isFull_ = false;
    uint64_t lastGrowth_ = 0;  // the frame
};

TextAtlas& Letters();  // the atlas of the program

}  // namespace engine
