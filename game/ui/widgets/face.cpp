/*
 * Fills a control's icon and two labels from its keys and hides the ones with nothing to show.
 * BeforeLayout compares each value with the one last shown and passes on only changes. A click
 * merely notes its time, and BeforeLayout then plays the press from it until ShowPress clears it.
 */
#include "game/ui/widgets/face.h"

#include "engine/animation/easing.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "game/core/localization.h"

using namespace engine;
template struct engine::Registered<Durazi::Face>;

namespace Durazi {

void Face::Fields(FieldList& f) {
    FIELDS(f, Optional(icon), text, caption, Optional(iconImage), Optional(textLabel), Optional(captionLabel));
}

void Face::Say(std::pair<std::string_view, std::string_view> keys) {
    text.SetKey(keys.first);
    caption.SetKey(keys.second);
}

void Face::OnCreate() {
    if (auto* button = GetNode().Get<Button>())
        button->clicked.Add(*this, [this] {
            // A second click during the animation must not take the shrunken scale for the resting
            // one, or the control would end up smaller.
            if (!pressedAt_) restScale_ = GetNode().scale;
            pressedAt_ = Frames().UnscaledTime();
        });
}

static void ShowText(const Ref<Text>& label, const std::string& key, std::string& shown) {
    if (!label) return;
    if (key != shown) {
        shown = key;
        label->GetNode().Get<HalixLocalizedString>()->SetStringReference(key);
    }
    label->GetNode().SetActive(!label->text.empty());
}

void Face::BeforeLayout() {
    ShowText(textLabel, text, shownText_);
    ShowText(captionLabel, caption, shownCaption_);
    if (iconImage) {
        // Assigned only on a change, so a sprite that other code puts into the image stays.
        if (icon != shownIcon_) iconImage->sprite = shownIcon_ = icon;
        iconImage->GetNode().SetActive(bool(iconImage->sprite));
    }
    const auto* button = GetNode().Get<Button>();
    if (const bool isDim = button && !button->IsInteractable(); isDim != std::exchange(isDim_, isDim))
        for (const Ref<Graphic>& part : {Ref<Graphic>(iconImage), Ref<Graphic>(textLabel), Ref<Graphic>(captionLabel)})
            if (part) part->CrossFadeAlpha(isDim ? button->disabledColor.a : 1, button->fadeDuration);
    if (pressedAt_) ShowPress();
}

void Face::ShowPress() {
    constexpr float depth = .04f, down = .08f, back = .18f;  // of the size, and seconds
    const float time = float(Frames().UnscaledTime() - *pressedAt_);
    // OutBack overshoots 1, so pressed dips below 0 and the control briefly grows past its resting
    // size. It ends at exactly 0.
    const float pressed = time < down ? Eased(Easing::OutQuad, time / down)
                                      : 1 - Eased(Easing::OutBack, std::min((time - down) / back, 1.f));
    GetNode().scale = restScale_ * vec3(vec2(1 - depth * pressed), 1);
    if (time >= down + back) pressedAt_.reset();
}

}  // namespace Durazi
