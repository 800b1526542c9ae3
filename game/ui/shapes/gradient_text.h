// Colours the letters of a text along a gradient.
#pragma once
#include "engine/graphics/gradient.h"
#include "game/ui/shapes/material_modifier.h"

namespace Halix::Shaders {

using namespace engine;

class GradientPresetAsset final : public Object {
public:
    Gradient gradient;
    void Fields(FieldList&) override;
};

struct TextGradient {
    Gradient gradient;
    float rotation;
    bool operator==(const TextGradient&) const = default;
};

class GradientTextModifier final : public Durazi::MaterialModifierBase<TextGradient> {
public:
    bool usePreset = false;
    Asset<GradientPresetAsset> gradientPreset;
    Gradient gradient;   // without a preset
    float rotation = 0;  // degrees, counter-clockwise; 0: from left to right
    void Fields(FieldList&) override;

private:
    const Gradient& GetGradient() const;
    TextGradient GetModifications() const override { return {GetGradient(), rotation}; }
    void ApplyModifications(const TextGradient&, Material& copy) const override;

    mutable bool missesPreset_ = false;  // and has said so
};

}  // namespace Halix::Shaders
