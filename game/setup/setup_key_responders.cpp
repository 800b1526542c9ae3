#include "game/setup/setup_key_responders.h"

#include "engine/ui/button.h"

template struct engine::Registered<Durazi::SetupPageKeyResponder>;
template struct engine::Registered<Durazi::ButtonActivationController>;

namespace Durazi {

void SetupPageKeyResponder::Fields(engine::FieldList& f) {
    KeyResponder::Fields(f);
    FIELDS(f, content, backButton);
}
void SetupPageKeyResponder::HandleBack() {
    backButton->clicked.Raise();
}
bool SetupPageKeyResponder::Activate(IKeyboardNavigationContext* context, bool isFocused) {
    content->Activate(context, isFocused);
    return KeyResponder::Activate(context, isFocused);
}

void ButtonActivationController::Fields(engine::FieldList& f) {
    KeyResponder::Fields(f);
    FIELDS(f, button, activatedSection, inactivatedSection, activated);
}
void ButtonActivationController::SetActivated(bool value) {
    activated = value;
    UpdateAll();
}
void ButtonActivationController::UpdateAll() {
    button->interactable = activated;
    activatedSection->SetActive(activated);
    inactivatedSection->SetActive(!activated);
}
void ButtonActivationController::HandleEnter() {
    if (activated) button->clicked.Raise();
}

}  // namespace Durazi
