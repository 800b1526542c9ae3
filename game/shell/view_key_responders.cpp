#include "game/shell/view_key_responders.h"

#include "engine/ui/graphic.h"
#include "engine/ui/text_field.h"
#include "game/shell/view_manager.h"
#include "game/ui/navigation/group_key_responder.h"

template struct engine::Registered<Durazi::InputFieldKeyResponder>;
template struct engine::Registered<Durazi::PlatformOptionalButtonKeyResponder>;
template struct engine::Registered<Durazi::TopLevelControlProxyKeyResponder>;

namespace Durazi {

void LeadFocusTo(const engine::Component& control) {
    auto* group = control.GetNode().Parent()->Get<Halix::KeyboardNavigation::AbstractGroupKeyResponder>();
    if (group && group->Activated() && group->Focused())
        group->NavigateToResponder(nullptr, *control.GetNode().Get<KeyResponder>());
}

// ---- text

void InputFieldKeyResponder::Fields(engine::FieldList& f) {
    KeyResponder::Fields(f);
    FIELDS(f, Optional(inputField));
}
static engine::Ref<ViewManager> StackOf(const engine::Node& control) {
    for (const engine::Node* node = &control; node; node = node->Parent())
        if (const auto* page = node->Get<View>()) return page->Manager();
    return nullptr;
}
void InputFieldKeyResponder::OnCreate() {
    if (!inputField) inputField = GetNode().Get<engine::TextField>();
    inputField->editingBegan.Add(*this, [this] {
        if (std::exchange(inEditMode_, true)) return;
        if (!silenced_ && (silenced_ = StackOf(GetNode()))) silenced_->SuspendKeyboardNavigation();
        OnBeginEditing.Raise(*this);
    });
    inputField->editingEnded.Add(*this, [this] { EndEditing(); });
}
// A field that looks like a button has the focus as one.
void InputFieldKeyResponder::OnUpdate() {
    const auto& look = *GetNode().Get<KeyResponder>();
    inputField->takesLetters = look.Activated() && look.Focused();
}
void InputFieldKeyResponder::StartEditing(std::optional<std::string> initialText) {
    if (initialText) inputField->text = std::move(*initialText);
    inputField->SetEditing(true);
}
void InputFieldKeyResponder::Deactivate(IKeyboardNavigationContext* context) {
    inputField->SetEditing(false);
    KeyResponder::Deactivate(context);
}
void InputFieldKeyResponder::EndEditing() {
    if (std::exchange(inEditMode_, false)) TellThatEditingIsDone().Forget();
}
engine::Task<> InputFieldKeyResponder::TellThatEditingIsDone() {
    co_await engine::NextFrame();  // the key that ended it is not meant for the page
    if (!inEditMode_) ResumeNavigation();
    OnDoneEditing.Raise(*this);
}
void InputFieldKeyResponder::ResumeNavigation() {
    if (const auto stack = std::exchange(silenced_, {})) stack->ResumeKeyboardNavigation();
}

// ---- buttons that some platforms lack

void PlatformOptionalButtonKeyResponder::Fields(engine::FieldList& f) {
    ButtonKeyResponder::Fields(f);
    FIELDS(f, disableForPlatform, graphics);
}
void PlatformOptionalButtonKeyResponder::OnEnable() {
    ButtonKeyResponder::OnEnable();
    for (auto& graphic : graphics) graphic->SetEnabled(!IsDisabled());
}
bool PlatformOptionalButtonKeyResponder::Activate(IKeyboardNavigationContext* context, bool isFocused) {
    return ButtonKeyResponder::Activate(context, isFocused) && !IsDisabled();
}
bool PlatformOptionalButtonKeyResponder::IsDisabled() const {
    return disableForPlatform[EditionBehaviour::GetPlatformCategory()];
}

// ---- the bar

void TopLevelControlProxyKeyResponder::Fields(engine::FieldList& f) {
    KeyResponder::Fields(f);
    FIELDS(f, control);
}
bool TopLevelControlProxyKeyResponder::Activate(IKeyboardNavigationContext* context, bool isFocused) {
    const auto* views = dynamic_cast<KeyboardNavigation::ViewManagerKeyboardNavigationContext*>(context);
    delegateResponder_ = views ? views->GetTopLevelControlKeyResponder(control) : nullptr;
    if (!delegateResponder_) return false;
    delegateResponder_->SetEnableHighlighting(EnableHighlighting());
    return delegateResponder_->Activate(context, isFocused);
}
void TopLevelControlProxyKeyResponder::Deactivate(IKeyboardNavigationContext* context) {
    CompositeKeyResponder::Deactivate(context);
    delegateResponder_ = nullptr;
}

}  // namespace Durazi
