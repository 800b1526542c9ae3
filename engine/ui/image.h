// Pictures on a canvas.
#pragma once
#include "engine/ui/graphic.h"

namespace engine {

enum class ImageType { Simple, Sliced, Tiled, Filled };
enum class FillMethod { Horizontal, Vertical, Radial90, Radial180, Radial360 };

class Image : public Graphic {
public:
    void Fields(FieldList&) override;
    void Populate(Mesh&) override;
    const Material& UsualMaterial() const override;
    const Texture* MainTexture() const override { return sprite.get(); }
    void SetNativeSize();  // one canvas unit for `pixelsPerUnit` pixels

    Asset<Texture> sprite;  // none: a plain rectangle
    ImageType type = ImageType::Simple;
    bool preserveAspect = false;
    float radius = 0;         // rounds the corners of a simple image
    vec4 border{0};           // pixels at the left, bottom, right and top that a sliced image does not stretch
    float pixelsPerUnit = 1;  // for borders and tiles

    FillMethod fillMethod = FillMethod::Radial360;
    // Where the filling starts. Horizontal: left, right. Vertical: bottom, top. Radial90: bottom left, top left, top
    // right, bottom right. Radial180: bottom, left, top, right. Radial360: bottom, right, top, left.
    int fillOrigin = 0;
    float fillAmount = 1;  // 0 to 1: of the length, or of the angle
    bool fillClockwise = true;

private:
    Rect DrawingArea() const;
    void PopulateSliced(Mesh&) const;
    void PopulateTiled(Mesh&) const;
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

// Keeps the part of the mesh that a filling reaches in an area. `origin` and the rest as in Image.
void FillMesh(Mesh&, const Rect& area, FillMethod, int origin, float amount, bool clockwise);

}  // namespace engine
