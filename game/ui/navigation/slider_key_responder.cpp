#include "game/ui/navigation/slider_key_responder.h"

#include "engine/ui/slider.h"

template struct engine::Registered<Halix::KeyboardNavigation::SliderKeyResponder>;

namespace Halix::KeyboardNavigation {

engine::Slider* SliderKeyResponder::OpenSlider() const {
    auto* slider = GetNode().Get<engine::Slider>();
    return slider && slider->IsActiveAndEnabled() && slider->interactable ? slider : nullptr;
}
bool SliderKeyResponder::Activate(IKeyboardNavigationContext* context, bool isFocused) {
    return OpenSlider() && KeyResponder::Activate(context, isFocused);
}
NavigationResult SliderKeyResponder::HandleNavigation(NavigationKey key) {
    const auto [axis, direction] = DirectionOf(key);
    auto* slider = OpenSlider();
    if (axis != Axis::Horizontal || !slider) return key;
    const float before = slider->value;
    slider->Set(before +
                float(direction) * (slider->step > 0 ? slider->step : (slider->highest - slider->lowest) / 10));
    if (slider->value == before) return key;
    return GetNode();
}

}  // namespace Halix::KeyboardNavigation
