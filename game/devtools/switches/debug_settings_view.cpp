#include "game/devtools/switches/debug_settings_view.h"

#include "game/playerdata/player_data_manager.h"
#include "game/playerdata/records/player_preference.h"

template struct engine::Registered<Durazi::DebugSettingsView>;

namespace Durazi {

void DebugSettingsView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, debugSettingsPanel);
}

void DebugSettingsView::OnStart() {
    Populate(*debugSettingsPanel, [this] { return Close(); });
}
engine::Task<> DebugSettingsView::Close() {
    co_await engine::Until([this] { return IsActive(); });  // somebody may press a button while it still arrives
    co_await PopSelf();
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
