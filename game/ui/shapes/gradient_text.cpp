#include "game/ui/shapes/gradient_text.h"

#include "engine/base/log.h"

template struct engine::Registered<Halix::Shaders::GradientPresetAsset>;
template struct engine::Registered<Halix::Shaders::GradientTextModifier>;

namespace Halix::Shaders {

void GradientPresetAsset::Fields(FieldList& f) {
    FIELDS(f, gradient);
}
void GradientTextModifier::Fields(FieldList& f) {
    FIELDS(f, usePreset, Optional(gradientPreset), gradient, rotation);
}

const Gradient& GradientTextModifier::GetGradient() const {
    const bool missesPreset = usePreset && !gradientPreset;
    if (missesPreset && !missesPreset_) LogInfo("Missing Gradient Preset!");
    missesPreset_ = missesPreset;
    return usePreset && gradientPreset ? gradientPreset->gradient : gradient;
}

void GradientTextModifier::ApplyModifications(const TextGradient& to, Material& copy) const {
    const auto& [colors, alphas, mode] = to.gradient;
    copy.shader = "GradientText";
    copy.values["_GradientColorLength"].x = float(colors.size());
    copy.values["_GradientAlphaLength"].x = float(alphas.size());
    copy.values["_GradientInterpolationType"].x = float(mode);
    copy.values["_GradientRotation"].x = to.rotation;
    for (size_t i = 0; i < Gradient::mostKeys; ++i) {
        const std::string number = std::to_string(i);
        copy.values["_GradientColor" + number] =
            i < colors.size() ? WithAlpha(colors[i].color, colors[i].time) : vec4(0);
        copy.values["_GradientAlpha" + number] =
            i < alphas.size() ? vec4(alphas[i].alpha, alphas[i].time, 0, 0) : vec4(0);
    }
}

}  // namespace Halix::Shaders
