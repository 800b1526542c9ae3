// Lets the arrow keys move a slider.
#pragma once
#include "game/ui/navigation/key_responder.h"

namespace engine {
class Slider;
}

namespace Halix::KeyboardNavigation {

// Left and right move the slider on its node by a step, or by a tenth of its way. At its end the focus moves on.
class SliderKeyResponder final : public KeyResponder {
public:
    NavigationResult HandleNavigation(NavigationKey key) override;
    void HandleEnter() override {}
    void HandleBack() override {}
    bool Activate(IKeyboardNavigationContext*, bool isFocused) override;

private:
    engine::Slider* OpenSlider() const;
};

}  // namespace Halix::KeyboardNavigation
