#include "engine/ui/graphic.h"

namespace engine {

void Graphic::Fields(FieldList& f) {
    FIELDS(f, color, raycastTarget, Optional(material));
}
const Material& Graphic::UsualMaterial() const {
    static const Material& shape = InterfaceMaterial("Shape");
    return shape;
}

void Graphic::CrossFadeColor(vec4 to, float seconds, FadeTime time) {
    fade_ = {Multiplier(), to, 0, seconds, time};
    fade_.start = fade_.Now();
}
void Graphic::CrossFadeAlpha(float to, float seconds) {
    CrossFadeColor(WithAlpha(fade_.to, to), seconds);
}
vec4 Graphic::Multiplier() const {
    if (fade_.seconds <= 0) return fade_.to;
    const double passed = (fade_.Now() - fade_.start) / fade_.seconds;
    return glm::mix(fade_.from, fade_.to, float(glm::clamp(passed, 0., 1.)));
}

const Material& InterfaceMaterial(const std::string& shader) {
    static std::map<std::string, Material> all;
    auto [found, isNew] = all.try_emplace(shader, shader);
    if (isNew) found->second.values["ignoreFog"] = vec4(1);
    return found->second;
}

}  // namespace engine
