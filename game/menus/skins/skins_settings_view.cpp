#include "game/menus/skins/skins_settings_view.h"

#include "engine/async/operators.h"
#include "engine/program/application.h"
#include "game/menus/settings/gameplay_settings_panels.h"
#include "game/menus/skins/skins_settings_panel.h"
#include "game/playerdata/analytics_events.h"

template struct engine::Registered<Durazi::SkinsSettingsView>;

namespace Durazi {

void SkinsSettingsView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, skinsSettingsConfigs, panels, gameModeSelector, panelContainerTransform, defaultAnimationCurve,
           panelDuration, panelContainerKeyResponder);
}
void SkinsSettingsView::OnCreate() {
    SimpleCanvasView::OnCreate();
    viewModel_ = std::make_unique<ViewModel>(*PlayerDataManager::Instance(), skinsSettingsConfigs);
    FollowAccount();
    SelectedGameMode& selectedGameMode = viewModel_->selectedGameModeProperty;
    gameModeSelector->Initialize(selectedGameMode);
    panelContainerKeyResponder->Initialize(selectedGameMode);
    ForEach(*this,
            Ease(Map(Distinct(selectedGameMode.Values()), ComputeAnchorMidX), defaultAnimationCurve, panelDuration),
            [this](float anchorMidX) { SetPanelPosition(anchorMidX); })
        .Forget();
    engine::App().quitting.Add(*this, [this] { Commit(); });  // somebody closes the window while the page is open
}
// The account may tell only while the page is open how the player looks. Leaving the page would replace that.
void SkinsSettingsView::FollowAccount() {
    const auto& player = *PlayerDataManager::Instance();
    const auto follow = [this](const auto& told, engine::Property<int>& chosen, const auto& offered) {
        ForEach(*this, told.Changes(), [&chosen, &offered](auto type) {
            // What the page itself has just saved may lie in another cell of its wheel.
            if (EnumTypeFromIndex(chosen.Get(), offered) != type) chosen.Set(IndexFromEnumType(type, offered));
        }).Forget();
    };
    follow(player.hatSkinType, viewModel_->hatSkinTypeP1Property, skinsSettingsConfigs.Hats());
    follow(player.faceSkinType, viewModel_->faceSkinTypeP1Property, skinsSettingsConfigs.Faces());
    ForEach(*this, player.avatarType.Changes(), [&chosen = viewModel_->avatarTypeP1Property](AvatarType type) {
        if (chosen.Get() != type) chosen.Set(type);
    }).Forget();
}
// Only now do the panels' carousels exist whole, and can begin with what was chosen.
void SkinsSettingsView::OnStart() {
    for (auto& panel : panels) panel->Initialize(*viewModel_, skinsSettingsConfigs);
}

float SkinsSettingsView::ComputeAnchorMidX(GameModeType type) {
    if (type == GameModeType::Slash) return 0;
    if (type == GameModeType::Catch) return 1;
    throw std::out_of_range("type");
}
void SkinsSettingsView::SetPanelPosition(float anchorMidX) {
    panelContainerTransform->anchorMin = {anchorMidX - 1, 0};
    panelContainerTransform->anchorMax = {anchorMidX + 1, 1};
}

void SkinsSettingsView::ViewDidBecomeTopView(bool afterPush) {
    if (afterPush) startViewTimestamp_ = engine::Frames().FixedTime();
    SimpleCanvasView::ViewDidBecomeTopView(afterPush);
}
void SkinsSettingsView::OnBackButton() {
    Commit();
    AnalyticsManagerSkinSystem::TrackSkinSystemViewFinish(float(engine::Frames().FixedTime() - startViewTimestamp_));
    SimpleCanvasView::OnBackButton();
}
void SkinsSettingsView::Commit() const {
    viewModel_->Commit(*PlayerDataManager::Instance(), skinsSettingsConfigs);
}

}  // namespace Durazi
