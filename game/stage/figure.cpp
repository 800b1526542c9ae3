#include "game/stage/figure.h"

template struct engine::Registered<Durazi::Figure>;

namespace Durazi {

void Figure::Fields(FieldList& f) {
    Renderer::Fields(f);
    FIELDS(f, limbs);
}
void Figure::Draw(DrawList& list) {
    static const Material body = [] {
        Material m("Figure", Material::opaque);
        m.values["leftRim"] = {.20f, .88f, 1, 1};
        m.values["rightRim"] = {1, .36f, .62f, 1};
        return m;
    }();
    mesh_.Clear();
    for (const Limb& limb : limbs)
        AddCapsule(mesh_, limb.from, limb.to, limb.startRadius, limb.endRadius, ToColor32(limb.color));
    AddItem(list, mesh_, body);
}

}  // namespace Durazi
