// How the focus of a page reaches what is no ordinary button: text fields, buttons that some platforms lack, and the
// controls of the bar above.
#pragma once
#include "game/content/edition_behaviour.h"
#include "game/core/enum_dictionary.h"
#include "game/shell/top_level_control_panel.h"
#include "game/ui/navigation/button_key_responders.h"
#include "game/ui/navigation/view_navigation.h"

namespace engine {
class Graphic;
class TextField;
}  // namespace engine

namespace Durazi {

class ViewManager;

// As soon as an answer stands, the focus goes to what comes next: the group around this control gives it there, if it
// has the focus itself.
void LeadFocusTo(const engine::Component& control);

// Enter opens a text field for typing, as does the first letter while the focus is on it. Between the two events the
// keys belong to the text, not to its page.
class InputFieldKeyResponder final : public KeyResponder {
public:
    engine::Ref<engine::TextField> inputField;  // none: the one on its own node
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override { ResumeNavigation(); }

    engine::Event<InputFieldKeyResponder&> OnBeginEditing, OnDoneEditing;  // the second a frame after the end
    void StartEditing(std::optional<std::string> initialText = {});

    NavigationResult HandleNavigation(NavigationKey key) override { return key; }
    void HandleEnter() override { StartEditing(); }
    void HandleBack() override {}
    void Deactivate(IKeyboardNavigationContext* context) override;

private:
    void EndEditing();
    engine::Task<> TellThatEditingIsDone();
    void ResumeNavigation();

    bool inEditMode_ = false;
    engine::Ref<ViewManager> silenced_;  // whose keys are off meanwhile; the page may be gone before they are on again
};

// A button that isn't there on some platforms.
class PlatformOptionalButtonKeyResponder final : public Halix::KeyboardNavigation::ButtonKeyResponder {
public:
    EnumDictionary<PlatformCategory, bool> disableForPlatform;
    std::vector<engine::Ref<engine::Graphic>> graphics;
    void Fields(engine::FieldList&) override;
    void OnEnable() override;
    bool Activate(IKeyboardNavigationContext* context, bool isFocused) override;

private:
    bool IsDisabled() const;
};

// Stands in the focus of a page for a control of the bar, and takes part only while that is shown there.
class TopLevelControlProxyKeyResponder final : public CompositeKeyResponder {
public:
    ControlConfig control = ControlConfig::None;
    void Fields(engine::FieldList&) override;

    bool Activate(IKeyboardNavigationContext* context, bool isFocused) override;
    void Deactivate(IKeyboardNavigationContext* context) override;

private:
    Responders Children() const override { return {delegateResponder_}; }
    engine::Ref<KeyResponder> FocusedChild() const override { return delegateResponder_; }
    engine::Ref<KeyResponder> delegateResponder_;  // the control's own, while this one takes part
};

}  // namespace Durazi
