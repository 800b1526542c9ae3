// Keys on the pages around a song.
#pragma once
#include "game/ui/navigation/key_responder.h"

namespace engine {
class Button;
}

namespace Durazi {

using Halix::KeyboardNavigation::IKeyboardNavigationContext;
using Halix::KeyboardNavigation::KeyResponder;
using Halix::KeyboardNavigation::NavigationKey;
using Halix::KeyboardNavigation::NavigationResult;

// A whole page: its controls have the focus, and Escape presses one of them, whichever has it.
class SetupPageKeyResponder final : public Halix::KeyboardNavigation::CompositeKeyResponder {
public:
    engine::Ref<KeyResponder> content;
    engine::Ref<engine::Button> backButton;

    void HandleBack() override;
    void SetEnableHighlighting(bool value) override { TellHighlighting(value); }
    bool Activate(IKeyboardNavigationContext* context, bool isFocused) override;
    void Fields(engine::FieldList&) override;

private:
    Responders Children() const override { return {content}; }
    engine::Ref<KeyResponder> FocusedChild() const override { return content; }
};

// A button that can be pressed only while it is activated, and looks like it.
class ButtonActivationController final : public KeyResponder {
public:
    engine::Ref<engine::Button> button;
    engine::Ref<engine::Node> activatedSection, inactivatedSection;
    bool activated = true;

    void SetActivated(bool value);
    void UpdateAll();

    NavigationResult HandleNavigation(NavigationKey key) override { return key; }
    void HandleEnter() override;
    void HandleBack() override {}
    void Fields(engine::FieldList&) override;
    void OnCreate() override { UpdateAll(); }
};

}  // namespace Durazi
