// A picture that can be drawn, or that a camera draws into. Main thread.
#pragma once
#include <span>

#include "engine/graphics/picture.h"

namespace engine {

class Library;

enum class PixelFormat { Color, Grey };  // four bytes a pixel, or one

// How a picture is used as a sprite. A file `NAME.sprite` beside it may say so, in the notation of designer files. In
// pixels from its bottom left corner.
struct SpriteForm {
    Rect rect;                   // the part that is the sprite; empty: the whole picture
    vec2 pivot{.5f};             // a share of the sprite, which stands there
    vec4 border{0};              // at the left, bottom, right and top: a sliced image doesn't stretch that
    vec4 padding{0};             // empty pixels that the picture leaves out around the sprite
    std::vector<vec2> vertices;  // of a mesh that leaves out its empty corners; none: two triangles
    std::vector<int> triangles;
    void Fields(FieldList& f) { FIELDS(f, rect, pivot, border, padding, vertices, triangles); }
    void Loaded() const;
};

// Row 0 is the bottom row, and colours are multiplied by their alpha, as in everything that is drawn.
// This is plain memory: the graphics device makes its own copy when it first draws the texture.
class Texture : public Object {
public:
    Texture(int width, int height, PixelFormat = PixelFormat::Color);  // transparent, until written or drawn into
    explicit Texture(const Picture&);

    const int width, height;
    const PixelFormat format;
    bool smooth = true;    // blends neighbouring pixels
    bool repeats = false;  // beyond its edges; otherwise they are drawn out
    bool shrinks = false;  // is drawn much smaller than it is: the device keeps smaller copies
    SpriteForm form;

    vec2 SpriteSize() const;  // with its padding
    Rect SpriteUv() const;

    // May be called every frame: the device takes the pixels in without waiting for what it still draws.
    void Write(std::span<const uint8_t> pixels) { WriteRows(0, pixels); }
    void WriteRows(int first, std::span<const uint8_t> pixels);
    std::span<uint8_t> EditRows(int begin, int end);  // the same, in place
    void CopyFrom(const Texture& other);              // of the same size and format
    Picture Read() const;                             // also of what a camera has drawn into it
    const std::vector<uint8_t>& Pixels() const { return pixels_; }

private:
    friend class Device;
    int BytesPerRow() const { return width * (format == PixelFormat::Color ? 4 : 1); }

    std::vector<uint8_t> pixels_;
    mutable int newRowsBegin_ = 0, newRowsEnd_ = 0;  // written since the device last looked
    mutable bool drawnInto_ = false;                 // by a camera: the device has the pixels
};

void AddPictureLoader(Library&);               // lets data files name pictures (.png, .jpg)
std::shared_ptr<Object> MakeMissingTexture();  // chequered, in place of a damaged one

}  // namespace engine
