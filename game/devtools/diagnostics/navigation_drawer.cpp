#include "game/devtools/diagnostics/navigation_drawer.h"

#include "engine/base/log.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"
#include "game/ui/navigation/keyboard_navigation_controller.h"
#include "game/ui/widgets/face.h"

template struct engine::Registered<Lumora::UI::Page>;
template struct engine::Registered<Lumora::UI::MenuPage>;
template struct engine::Registered<Lumora::UI::NavigationDrawerController>;

namespace Lumora::UI {

using Halix::KeyboardNavigation::KeyboardNavigationController;

// ---- pages

void Page::Fields(engine::FieldList& f) {
    FIELDS(f, name, Optional(title), Optional(backButton));
}

void Page::OnRegister(NavigationDrawerController& drawer) {
    drawer_ = drawer;
    if (title) title->text = name;
    if (backButton) backButton->clicked.Add(*this, [this] { drawer_->Pop(); });
}

void MenuPage::Fields(engine::FieldList& f) {
    Page::Fields(f);
    FIELDS(f, menuButtonTemplate, content);
}

void MenuPage::OnRegister(NavigationDrawerController& drawer) {
    Page::OnRegister(drawer);
    for (const engine::Ref<Page>& page : drawer.GetSubPages()) {
        const Durazi::Face& face = Instantiate(*menuButtonTemplate, *content);
        face.textLabel->text = page->GetName();
        face.GetNode().Get<engine::Button>()->clicked.Add(*this, [this, page] { drawer_->Show(page); });
    }
}

// ---- the drawer

void NavigationDrawerController::Fields(engine::FieldList& f) {
    FIELDS(f, mainPageTemplate, subPageTemplates);
}

void NavigationDrawerController::OnCreate() {
    mainPage_ = Instantiate(*mainPageTemplate, GetNode());
    for (auto& original : subPageTemplates) subPages_.push_back(Instantiate(*original, GetNode()));
    mainPage_->OnRegister(*this);
    for (auto& page : subPages_) page->OnRegister(*this);
}

void NavigationDrawerController::Show(engine::Ref<Page> page) {
    if (!stack_.empty()) stack_.back()->OnDismiss();
    stack_.push_back(page);
    Present();
}

void NavigationDrawerController::Pop() {
    if (stack_.size() < 2) return;
    stack_.back()->OnDismiss();
    stack_.pop_back();
    Present();
}

void NavigationDrawerController::Present() {
    stack_.back()->OnPresent();
    KeyboardNavigationController::only = stack_.back()->GetNode().Get<KeyboardNavigationController>();
}

void NavigationDrawerController::OnUpdate() {
    const engine::Input& input = engine::Inputs();
    const bool isEditing = engine::SelectedNode();  // the keys belong to a text or an open list
    if (KeyboardNavigationController* keys = stack_.back()->GetNode().Get<KeyboardNavigationController>())
        keys->SetEnabled(!isEditing);
    if (!isEditing && (input.WentDown(engine::Key::Escape) || input.WentDown(engine::Key::Backspace))) Pop();
}

void NavigationDrawerController::OnDisable() {
    if (!stack_.empty() && stack_.back()) stack_.back()->OnDismiss();
    stack_.clear();
    KeyboardNavigationController::only = nullptr;
    engine::LogInfo("NavigationDrawerClose");
}

}  // namespace Lumora::UI
