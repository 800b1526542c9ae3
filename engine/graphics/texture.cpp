#include "engine/graphics/texture.h"

#include <cstring>

#include "engine/base/storage.h"
#include "engine/graphics/device.h"
#include "engine/objects/renewal.h"
#include "engine/objects/scene_reader.h"

namespace engine {

Texture::Texture(int width, int height, PixelFormat format) : width(width), height(height), format(format) {
    if (width < 1 || height < 1) throw std::invalid_argument("a texture needs at least one pixel");
}
Texture::Texture(const Picture& picture) : Texture(picture.width, picture.height) {
    pixels_.resize(size_t(BytesPerRow()) * height);
    auto* to = reinterpret_cast<Color32*>(pixels_.data());
    for (int y = height - 1; y >= 0; --y)
        for (int x = 0; x < width; ++x) {
            const Color32 c = picture.At(x, y);
            *to++ = c * Color32{c.a, c.a, c.a, 255};
        }
    newRowsEnd_ = height;
}

void SpriteForm::Loaded() const {
    const auto isMissing = [this](int index) { return index < 0 || size_t(index) >= vertices.size(); };
    if (triangles.size() % 3 != 0 || std::ranges::any_of(triangles, isMissing))
        throw std::runtime_error("triangles need three numbers of vertices each");
}
Rect Texture::SpriteUv() const {
    const vec2 all(width, height);
    return form.rect.Size() == vec2(0) ? Rect{vec2(0), vec2(1)} : Rect{form.rect.min / all, form.rect.max / all};
}
vec2 Texture::SpriteSize() const {
    const vec4& padding = form.padding;
    return SpriteUv().Size() * vec2(width, height) + vec2(padding.x + padding.z, padding.y + padding.w);
}

void Texture::WriteRows(int first, std::span<const uint8_t> pixels) {
    const size_t rows = pixels.size() / size_t(BytesPerRow());
    if (first < 0 || first + rows > size_t(height) || rows * size_t(BytesPerRow()) != pixels.size())
        throw std::out_of_range("pixels do not fit the texture");
    std::memcpy(EditRows(first, first + int(rows)).data(), pixels.data(), pixels.size());
}
std::span<uint8_t> Texture::EditRows(int begin, int end) {
    const size_t perRow = size_t(BytesPerRow());
    pixels_.resize(perRow * size_t(height));
    newRowsBegin_ = newRowsBegin_ == newRowsEnd_ ? begin : std::min(newRowsBegin_, begin);
    newRowsEnd_ = std::max(newRowsEnd_, end);
    return {pixels_.data() + perRow * size_t(begin), perRow * size_t(end - begin)};
}
void Texture::CopyFrom(const Texture& other) {
    if (other.width != width || other.height != height || other.format != format)
        throw std::invalid_argument("textures of different size or format");
    if (other.drawnInto_)
        Write(GraphicsDevice().ReadPixels(other));
    else if (!other.pixels_.empty())
        Write(other.pixels_);
}

Picture Texture::Read() const {
    Picture picture{width, height, std::vector<Color32>(size_t(width) * height)};
    const std::vector<uint8_t> fromDevice = drawnInto_ ? GraphicsDevice().ReadPixels(*this) : std::vector<uint8_t>();
    const auto& pixels = drawnInto_ ? fromDevice : pixels_;
    if (pixels.empty()) {  // never written
        std::fill(picture.pixels.begin(), picture.pixels.end(), Color32{0, 0, 0, 0});
        return picture;
    }
    const uint8_t* from = pixels.data();
    for (int y = height - 1; y >= 0; --y)
        for (int x = 0; x < width; ++x) {
            Color32& to = picture.pixels[size_t(y) * width + x];
            if (format == PixelFormat::Grey) {
                to = {*from, *from, *from, 255};
                ++from;
                continue;
            }
            const uint8_t alpha = from[3];
            auto channel = [alpha](int c) { return uint8_t(alpha ? std::min(255, (c * 255 + alpha / 2) / alpha) : 0); };
            to = {channel(from[0]), channel(from[1]), channel(from[2]), alpha};
            from += 4;
        }
    return picture;
}

std::shared_ptr<Object> MakeMissingTexture() {
    Picture chequered{8, 8, {}};
    for (int i = 0; i < 64; ++i)
        chequered.pixels.push_back((i + i / 8) % 2 ? Color32{255, 79, 154, 255} : Color32{28, 26, 69, 255});
    auto texture = std::make_shared<Texture>(chequered);
    texture->smooth = false;
    return texture;
}

static std::shared_ptr<Object> LoadTexture(const std::filesystem::path& file) {
    auto texture = std::make_shared<Texture>(DecodePicture(ReadWholeFile(file).value_or("")));
    texture->shrinks = true;
    const auto formFile = std::filesystem::path(file).replace_extension(".sprite");
    if (const auto text = ReadWholeFile(formFile))
        SceneReader(Content(), formFile).Read(&texture->form, kind<SpriteForm>, ParseData(*text));
    return texture;
}
static const RenewedInPlace<Texture> textures;
void AddPictureLoader(Library& library) {
    for (const char* ending : {".png", ".jpg"}) library.AddLoader(ending, {LoadTexture, MakeMissingTexture});
}

}  // namespace engine
