#include "game/devtools/switches/debug_settings_view.h"

#include "game/playerdata/player_data_manager.h"
#include "game/playerdata/records/player_preference.h"
#include "game/shell/view_key_responders.h"
#include "game/shell/view_manager.h"

template struct engine::Registered<Durazi::DebugSettingsView>;

namespace Durazi {

void DebugSettingsView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, debugSettingsPanel);
}

void DebugSettingsView::OnStart() {
    Populate(*debugSettingsPanel, [this] { return Close(); });
    for (auto* typing : GetNode().GetInTree<InputFieldKeyResponder>(true)) {
        typing->OnBeginEditing.Add(*this, [this](auto&) { HandleTyping(1); });
        typing->OnDoneEditing.Add(*this, [this](auto&) { HandleTyping(-1); });
    }
}
engine::Task<> DebugSettingsView::Close() {
    co_await engine::Until([this] { return IsActive(); });  // somebody may press a button while it still arrives
    co_await PopSelf();
}
void DebugSettingsView::OnDestroy() {
    HandleTyping(-openFields_);
}

// While somebody types, Escape belongs to the text.
void DebugSettingsView::HandleTyping(int change) {
    const bool wasTyping = openFields_ > 0;
    openFields_ += change;
    if (!wasTyping && openFields_ > 0) {
        silenced_ = Manager();
        silenced_->SuspendKeyboardNavigation();
    }
    if (wasTyping && openFields_ == 0 && silenced_) silenced_->ResumeKeyboardNavigation();
}

void DebugSettingsView::Populate(Halix::Dev::DebugSettingsPanel& panel,
                                 Halix::Dev::DebugSettingsPanel::CloseCallback close) {
    auto& player = *PlayerDataManager::Instance();
    const auto save = [&player] {
        player.SaveDebugSettings();
        player.SavePlayerPreference();
    };
    panel.Initialize(player.debugSettings, save, std::move(close), minVisibilityLevel);
    panel.PopulateRows(player.PlayerPreference().tooltips, minVisibilityLevel);
    panel.PopulateRows(player.PlayerPreference().miscellaneousPreference, minVisibilityLevel);
    panel.PopulateRows(*player.localBackendController, minVisibilityLevel);
}

}  // namespace Durazi
