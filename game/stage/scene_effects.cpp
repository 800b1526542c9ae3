#include "game/stage/scene_effects.h"

#include "engine/animation/animator.h"
#include "engine/animation/feedback.h"
#include "engine/graphics/air.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/particles.h"

template struct engine::Registered<Durazi::SceneColorPaletteEffectPlayer>;
template struct engine::Registered<Durazi::CameraSkyBoxColorSetter>;

namespace Durazi {

void AnimatorTriggerEffectItem::Fields(engine::FieldList& f) {
    FIELDS(f, animator, triggerName);
}
void ActiveEffectItem::Fields(engine::FieldList& f) {
    FIELDS(f, sceneObject, active);
}
void FogDensityEffectItem::Fields(engine::FieldList& f) {
    FIELDS(f, fog, density);
}
void FogColorEffectItem::Fields(engine::FieldList& f) {
    FIELDS(f, fog, colorType);
}
void LightColorEffectItem::Fields(engine::FieldList& f) {
    FIELDS(f, light, colorType);
}
void ParticleColorEffectItem::Fields(engine::FieldList& f) {
    FIELDS(f, particle, colorType);
}
void RendererMaterialEffectItem::Fields(engine::FieldList& f) {
    FIELDS(f, renderer, materialType);
}
void MaterialColorEffectItem::Fields(engine::FieldList& f) {
    FIELDS(f, renderer, colorPropertyName, colorType);
}

template <class T>
static bool IsThere(const engine::Ref<T>& target, const char* kind) {
    if (!target) engine::LogWarning("Unexpected null {0}", kind);
    return bool(target);
}

void AnimatorTriggerEffectItem::Apply() const {
    if (IsThere(animator, "animator")) animator->SetTrigger(triggerName);
}
void ActiveEffectItem::Apply() const {
    if (IsThere(sceneObject, "gameObject")) sceneObject->SetActive(active);
}
void FogDensityEffectItem::Apply() const {
    if (IsThere(fog, "fog")) fog->density = density;
}
void FogColorEffectItem::Apply(const SceneColorPalette& palette) const {
    if (IsThere(fog, "fog")) fog->color = palette.GetColor(colorType);
}
void LightColorEffectItem::Apply(const SceneColorPalette& palette) const {
    if (IsThere(light, "light")) light->color = palette.GetColor(colorType);
}
void ParticleColorEffectItem::Apply(const SceneColorPalette& palette) const {
    if (IsThere(particle, "particle")) particle->startColor = palette.GetColor(colorType);
}
void RendererMaterialEffectItem::Apply(const SceneColorPalette& palette) const {
    if (IsThere(renderer, "renderer")) renderer->material = palette.GetMaterial(materialType);
}
void MaterialColorEffectItem::Apply(const SceneColorPalette& palette) const {
    if (!IsThere(renderer, "renderer")) return;
    if (!renderer->overrides) renderer->overrides = std::make_shared<engine::Material>();
    renderer->overrides->values[colorPropertyName] = palette.GetColor(colorType);
}

void SceneColorPaletteEffectPlayer::Fields(engine::FieldList& f) {
    FIELDS(f, animatorEffects, lightColorEffects, fogColorEffects, fogDensityEffects, materialEffects, activeEffects,
           feedbacks, particleColorEffects, materialColorEffects, Optional(ambientLight));
}
void SceneColorPaletteEffectPlayer::Initialize(const SceneColorPalette* palette) {
    if (palette)
        colorPalette_ = palette;
    else
        engine::LogWarning("ColorPalette shouldn't be null!");
}
void SceneColorPaletteEffectPlayer::PlayEffect() {
    if (!colorPalette_) return;
    const SceneColorPalette& palette = *colorPalette_;
    for (auto& item : animatorEffects) item.Apply();
    for (auto& item : lightColorEffects) item.Apply(palette);
    for (auto& item : fogColorEffects) item.Apply(palette);
    for (auto& item : fogDensityEffects) item.Apply();
    for (auto& item : materialEffects) item.Apply(palette);
    for (auto& item : activeEffects) item.Apply();
    for (auto& sequence : feedbacks) sequence->Play().Forget();
    for (auto& item : particleColorEffects) item.Apply(palette);
    for (auto& item : materialColorEffects) item.Apply(palette);
    if (ambientLight) ambientLight->ambient = palette.GetAmbientColor();
}

void CameraSkyBoxColorSetter::Fields(engine::FieldList& f) {
    FIELDS(f, color, Optional(skyBoxCamera));
}
void CameraSkyBoxColorSetter::OnCreate() {
    const auto cameras = GetNode().GetWorld()->Root().GetInTree<engine::Camera>(true);
    const auto found = std::ranges::find(cameras, engine::Clear::ColorAndDepth, &engine::Camera::clear);
    if (found == cameras.end()) return;
    skyBoxCamera = **found;
    skyBoxCamera->background = color;
}

}  // namespace Durazi
