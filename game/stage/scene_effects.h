// What a part of a song changes of its world: lights, fog, colours, materials, and what is there at all.
#pragma once
#include "game/content/config/scene_palette.h"

namespace engine {
class Animator;
class Camera;
class FeedbackSequence;
class Fog;
class Light;
class ParticleSystem;
class Renderer;
}  // namespace engine

namespace Durazi {

using ColorType = SceneColorPalette::ColorType;

struct AnimatorTriggerEffectItem {
    engine::Ref<engine::Animator> animator;
    std::string triggerName;
    void Apply() const;
    void Fields(engine::FieldList& f);
};
struct ActiveEffectItem {
    engine::Ref<engine::Node> sceneObject;
    bool active = true;
    void Apply() const;
    void Fields(engine::FieldList& f);
};
struct FogDensityEffectItem {
    engine::Ref<engine::Fog> fog;
    float density = 0;
    void Apply() const;
    void Fields(engine::FieldList& f);
};
struct FogColorEffectItem {
    engine::Ref<engine::Fog> fog;
    ColorType colorType = ColorType::Fog;
    void Apply(const SceneColorPalette& palette) const;
    void Fields(engine::FieldList& f);
};
struct LightColorEffectItem {
    engine::Ref<engine::Light> light;
    ColorType colorType = ColorType::Light;
    void Apply(const SceneColorPalette& palette) const;
    void Fields(engine::FieldList& f);
};
struct ParticleColorEffectItem {
    engine::Ref<engine::ParticleSystem> particle;
    ColorType colorType = ColorType::Light;
    void Apply(const SceneColorPalette& palette) const;
    void Fields(engine::FieldList& f);
};
struct RendererMaterialEffectItem {
    engine::Ref<engine::Renderer> renderer;
    SceneColorPalette::MaterialType materialType = SceneColorPalette::MaterialType::BackgroundSphere;
    void Apply(const SceneColorPalette& palette) const;
    void Fields(engine::FieldList& f);
};
struct MaterialColorEffectItem {  // for this renderer alone
    engine::Ref<engine::Renderer> renderer;
    std::string colorPropertyName;
    ColorType colorType = ColorType::Base;
    void Apply(const SceneColorPalette& palette) const;
    void Fields(engine::FieldList& f);
};

class SceneColorPaletteEffectPlayer final : public engine::Component {
public:
    std::vector<AnimatorTriggerEffectItem> animatorEffects;
    std::vector<LightColorEffectItem> lightColorEffects;
    std::vector<FogColorEffectItem> fogColorEffects;
    std::vector<FogDensityEffectItem> fogDensityEffects;
    std::vector<RendererMaterialEffectItem> materialEffects;
    std::vector<ActiveEffectItem> activeEffects;
    std::vector<engine::Ref<engine::FeedbackSequence>> feedbacks;
    std::vector<ParticleColorEffectItem> particleColorEffects;
    std::vector<MaterialColorEffectItem> materialColorEffects;
    engine::Ref<engine::Light> ambientLight;  // gets the palette's ambient colour

    void Initialize(const SceneColorPalette* palette);  // none: keeps the one it has
    void PlayEffect();                                  // nothing without a palette
    void Fields(engine::FieldList&) override;

private:
    const SceneColorPalette* colorPalette_ = nullptr;  // of the group that the scene holds
};

// Gives the sky of a scene its colour: that of the first camera which begins a new picture.
class CameraSkyBoxColorSetter final : public engine::Component {
public:
    engine::vec4 color{0, 0, 0, 1};
    engine::Ref<engine::Camera> skyBoxCamera;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
};

}  // namespace Durazi
