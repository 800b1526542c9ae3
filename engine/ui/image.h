// Pictures on a canvas.
#pragma once
#include "engine/ui/fillable.h"

namespace engine {

enum class ImageType { Simple, Sliced, Tiled, Filled };

class Image : public Fillable {
public:
    void Fields(FieldList&) override;
    void Populate(Mesh&) override;
    const Material& UsualMaterial() const override;
    const Texture* MainTexture() const override { return sprite.get(); }

    Asset<Texture> sprite;               // none: a plain rectangle
    ImageType type = ImageType::Simple;  // only a filled one is shown in part
    bool preserveAspect = false;         // of a simple or filled image; it keeps to the node's pivot
    bool useSpriteMesh = false;          // of a simple image: leaves out the sprite's empty corners
    float radius = 0;                    // rounds the corners of a simple image
    float pixelsPerUnit = 1;             // for borders, padding and tiles

protected:
    Rect DrawingArea() const;  // where the sprite lies

private:
    void PopulateSliced(Mesh&, const Rect& area) const;
    void PopulateTiled(Mesh&, const Rect& area) const;
    void PopulateSpriteMesh(Mesh&, const Rect& area) const;
};

// Shows a texture that changes: a camera's picture, a downloaded cover.
class RawImage : public Graphic {
public:
    void Fields(FieldList&) override;
    void Populate(Mesh&) override;
    const Material& UsualMaterial() const override;
    const Texture* MainTexture() const override { return texture.get(); }

    Asset<Texture> texture;
    Rect uvRect{vec2(0), vec2(1)};  // the part of the texture that it shows
    float radius = 0;
};

}  // namespace engine
