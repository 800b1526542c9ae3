#include "engine/ui/button.h"

#include "engine/ui/canvas.h"

template struct engine::Registered<engine::Button>;

namespace engine {

void Button::Fields(FieldList& f) {
    FIELDS(f, interactable, Optional(graphic), normalColor, hoveredColor, pressedColor, disabledColor, fadeDuration);
}

void Button::OnCreate() {
    if (!graphic) graphic = GetNode().Get<Graphic>();
}

bool Button::IsInteractable() const {
    return interactable && IsOpenToPlayer(GetNode());
}

void Button::OnUpdate() {
    const vec4 color = !IsInteractable() ? disabledColor
                       : pressed_        ? pressedColor
                       : hovered_        ? hoveredColor
                                         : normalColor;
    if (!graphic || shown_ == color) return;
    graphic->CrossFadeColor(color, shown_ ? fadeDuration : 0);
    shown_ = color;
}

void Button::OnDisable() {
    pressed_ = hovered_ = false;
    shown_.reset();
}

void Button::OnPointerClick(const PointerEvent&) {
    if (IsInteractable()) clicked.Raise();
}

}  // namespace engine
