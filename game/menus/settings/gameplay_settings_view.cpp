#include "game/menus/settings/gameplay_settings_view.h"

#include "game/core/localization.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"
#include "game/menus/settings/gameplay_settings_calibration_view.h"
#include "game/menus/settings/gameplay_settings_panels.h"
#include "game/menus/settings/settings_camera_input_view.h"
#include "game/menus/settings/settings_rows.h"
#include "game/menus/skins/settings_character_view.h"
#include "game/shell/view_manager.h"
#include "game/ui/widgets/game_buttons.h"

template struct engine::Registered<Durazi::GameplaySettingsView>;

namespace Durazi {

static SelectedGameMode& SelectedMode() {
    return PlayerDataManager::Instance()->appViewState.selectedGameMode;
}

void GameplaySettingsView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, gameModeSelector, panelContainerTransform, panelContainer, panelContainerKeyResponder,
           defaultAnimationCurve, panelDuration, Optional(calibrationViewTemplate), Optional(cameraInputViewTemplate),
           Optional(characterViewTemplate));
}

void GameplaySettingsView::OnCreate() {
    SimpleCanvasView::OnCreate();
    BindPanels();
    gameModeSelector->Initialize(SelectedMode());
    panelContainerKeyResponder->Initialize(SelectedMode());
    const auto middleOf = [](GameModeType type) {
        if (type != GameModeType::Slash && type != GameModeType::Catch) throw std::out_of_range("type");
        return type == GameModeType::Slash ? 0.f : 1.f;
    };
    ForEach(*this, Ease(Map(Distinct(SelectedMode().Values()), middleOf), defaultAnimationCurve, panelDuration),
            [this](float middle) { PlacePanels(middle); })
        .Forget();
}

void GameplaySettingsView::BindPanels() {
    using Model = GameplaySettingsPanelContainer::ViewModel;
    auto& panels = *panelContainer;
    panels.OnTutorialRequested.Add(*this, [this](GameModeType mode) {
        if (IsActive()) OnTutorialRequested.Raise(mode);
    });
    panels.OnCalibrationRequested.Add(*this, [this](const Model& viewModel) {
        if (!IsActive()) return;
        auto& page = engine::Instantiate(*calibrationViewTemplate, Manager()->GetNode());
        page.Initialize(viewModel);
        PushView(page).Forget();
    });
    panels.OnCameraInputRequested.Add(*this, [this](const Model&) {
        if (!IsActive()) return;
        auto& page = engine::Instantiate(*cameraInputViewTemplate, Manager()->GetNode());
        page.Initialize(false);
        PushView(page).Forget();
    });
    panels.OnCharacterSelectionRequested.Add(*this, [this](const Model&) {
        if (!IsActive()) return;
        auto& page = engine::Instantiate(*characterViewTemplate, Manager()->GetNode());
        page.Initialize();
        PushView(page).Forget();
    });
    panels.enableTiltCheckRowConfirmationRequest = [this](int wanted) {
        return ConfirmTurningOff(wanted, "gameplay_settings_enable_tilt_check");
    };
    panels.enableInGameWarningConfirmationRequest = [this](int wanted) {
        return ConfirmTurningOff(wanted, "gameplay_settings_enable_in_game_warning");
    };
    for (auto& common : {panels.catchPanel->commonPanel, panels.slashPanel->commonPanel}) {
        if (!calibrationViewTemplate) common->calibrateRow->GetNode().SetActive(false);
        if (!cameraInputViewTemplate) common->cameraInputRow->GetNode().SetActive(false);
        if (!characterViewTemplate) common->characterRow->GetNode().SetActive(false);
    }
}

void GameplaySettingsView::PlacePanels(float middle) {
    panelContainerTransform->anchorMin = {middle - 1, 0};
    panelContainerTransform->anchorMax = {middle + 1, 1};
    panelContainer->catchPanel->commonPanel->ShowPreviewer(middle > 0);
    panelContainer->slashPanel->commonPanel->ShowPreviewer(middle < 1);
}

bool GameplaySettingsView::OnControlButton(TopLevelControlPanel::ButtonKind kind) {
    if (kind != TopLevelControlPanel::ButtonKind::Reset) return SimpleCanvasView::OnControlButton(kind);
    VibrationManager::OnButtonClick();
    SfxManager::Instance()->PlayGeneralClickWeak();
    panelContainer->Reset(SelectedMode().Get());
    return true;
}

engine::Task<bool> GameplaySettingsView::ConfirmTurningOff(int wanted, std::string key) {
    if (wanted > 0) co_return true;
    const auto text = [](const std::string& name) { return TableNameMethods::GetLocalizedString(name); };
    const auto answer =
        co_await Manager()->ShowOkOrCancelLoadingDialog({.title = text(key + "_turn_off_dialog_title"),
                                                         .description = text(key + "_turn_off_dialog_description"),
                                                         .proceedButtonText = text("general_dialog_confirm")});
    co_return answer == DialogView::ActionButton::Proceed;
}

}  // namespace Durazi
