// The base of everything that a canvas shows: images, shapes, texts.
#pragma once
#include "engine/graphics/frame.h"

namespace engine {

class Graphic : public Component {
public:
    void Fields(FieldList&) override;

    vec4 color{1};
    bool raycastTarget = true;  // the pointer can hit it
    Asset<Material> material;   // none: the usual one of its kind

    // Adds its triangles, in the node's own space and in `color`. Called every frame.
    virtual void Populate(Mesh&) = 0;
    virtual const Material& UsualMaterial() const;
    virtual const Texture* MainTexture() const { return nullptr; }  // the shader's `image`

    // A second colour that multiplies the first and leaves `color` to others.
    enum class FadeTime { Unscaled, Game };
    void CrossFadeColor(vec4 to, float seconds, FadeTime time = FadeTime::Unscaled);
    void CrossFadeAlpha(float to, float seconds);
    vec4 Multiplier() const;

private:
    struct Fade {
        vec4 from{1}, to{1};
        double start = 0;
        float seconds = 0;
        FadeTime time = FadeTime::Unscaled;
        double Now() const { return time == FadeTime::Game ? Frames().Time() : Frames().UnscaledTime(); }
    };
    Fade fade_;
};

// Components beside a graphic that change its triangles or its material before it is drawn.
class MeshModifier {
public:
    virtual ~MeshModifier() = default;
    virtual void ModifyMesh(Mesh&) = 0;
};
class MaterialModifier {
public:
    virtual ~MaterialModifier() = default;
    virtual const Material& ModifyMaterial(const Material& base) = 0;  // keeps what it answers until the next frame
};

// A shared material for interface: like others of the shader, but untouched by the fog of the world.
const Material& InterfaceMaterial(const std::string& shader);

}  // namespace engine
