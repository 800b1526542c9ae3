#include "game/ui/navigation/focus_look.h"

#include "engine/animation/easing.h"
#include "engine/ui/image.h"
#include "engine/ui/shape.h"

using namespace engine;
template struct engine::Registered<Durazi::FocusLook>;

namespace Durazi {

void FocusLook::Fields(FieldList& f) {
    FIELDS(f, ground, halo, ring, left, right);
}

static Radii RadiusOf(const Node& element) {
    if (const auto* shape = element.Get<Shape>()) return shape->radius;
    const auto* image = element.Get<Image>();
    return image ? image->radius : 0;
}

void FocusLook::OnLateUpdate() {
    const auto* group = GetNode().Get<CanvasGroup>();
    if (!group || group->alpha <= 0) return;
    const Node& element = *GetNode().Parent();
    const bool isLow = element.Area().Size().y < 40;
    const Radii radius = RadiusOf(element);
    const float lineMiddle = (isLow ? 2.5f : 3.5f) + ring->stroke / 2;  // outside of the element
    ground->radius = radius;
    for (Shape* line : {ring.Get(), halo.Get()}) {
        const float reach = lineMiddle + line->stroke / 2;
        line->GetNode().size = vec2(2 * reach);
        line->radius = vec4(radius) + reach;
    }
    const float away = lineMiddle + 8 * (1 - Eased(Easing::OutCubic, group->alpha));
    left->position.x = -away;
    right->position.x = away;
    left->size = right->size = vec2(isLow ? 10.8f : 13.6f);
}

}  // namespace Durazi
