/*
 * Fills a drawer page with a panel of debug settings for the current player, or with a hint when
 * there is none. Opening makes the panel, hands it the keys and gives it a way to close the
 * drawer; leaving destroys it, so two openings never share one.
 */
#include "game/devtools/switches/switches_page.h"

#include "game/devtools/switches/debug_settings_view.h"
#include "game/playerdata/player_data_manager.h"
#include "game/ui/navigation/key_responder.h"
#include "game/ui/navigation/keyboard_navigation_controller.h"

template struct engine::Registered<Durazi::SwitchesPage>;

namespace Durazi {

void SwitchesPage::Fields(engine::FieldList& f) {
    Page::Fields(f);
    FIELDS(f, panelTemplate, nothingHint);
}

void SwitchesPage::OnPresent() {
    player_ = PlayerDataManager::Instance();
    nothingHint->SetActive(!player_);
    if (player_) {
        panel_ = Instantiate(*panelTemplate, GetNode());
        DebugSettingsView::Populate(*panel_, [this] {
            drawer_->Pop();
            engine::TaskSource<> closed;
            closed.Set();
            return closed.GetTask();
        });
        auto& keys = *GetNode().Get<Halix::KeyboardNavigation::SimpleKeyboardNavigationManager>();
        keys.activeKeyResponder = panel_->GetNode().Get<Halix::KeyboardNavigation::KeyResponder>();
    }
    Page::OnPresent();
}
void SwitchesPage::OnUpdate() {
    // A page that opened without a player has no panel and stays, showing its hint.
    if (panel_ && !player_) drawer_->Pop();  // the services were made anew
}
void SwitchesPage::OnDismiss() {
    Page::OnDismiss();
    if (panel_) panel_->GetNode().Destroy();
    panel_ = nullptr;
}

}  // namespace Durazi
