#include "game/menus/account/account_recovery_view.h"

#include "engine/ui/button.h"
#include "game/core/edition.h"
#include "game/core/sfx_manager.h"
#include "game/core/singleton_spawner.h"
#include "game/core/vibration_manager.h"
#include "game/hosted/hosted_services.h"
#include "game/hosted/play_fab_backend_controller.h"
#include "game/hosted/pub_sub_controller.h"
#include "game/playerdata/analytics_events.h"
#include "game/playerdata/player_data_manager.h"
#include "game/shell/failure_dialog.h"
#include "game/shell/scene_transition_controller.h"
#include "game/shell/server_loading_handler.h"

template struct engine::Registered<Durazi::AccountRecoveryCodeDialogView>;
template struct engine::Registered<Durazi::AccountRecoveryView>;

namespace Durazi {

using ActionButton = DialogView::ActionButton;
using RecoverAccountResult = BackendController::RecoverAccountResult;

static std::string Say(const char* key) {
    return TableNameMethods::GetLocalizedString(key);
}

void RestartWithAccount() {
    if (IsAccountHosted()) HostedBackend().pubSubController->Reset();
    // Both happen at the end of the frame: no page lives on without the services.
    SceneLoaderUtils::LoadSceneAsync(GameConfigsManager::Instance()->mainSceneName).Forget();
    HandOverSwitches();
    SingletonSpawner::KillAllSingletons();
}

void AccountRecoveryCodeDialogView::Fields(engine::FieldList& f) {
    DialogView::Fields(f);
    FIELDS(f, accountRecoveryCodeText);
}
void AccountRecoveryCodeDialogView::Initialize(const DialogContent& content, bool hasCloseButton,
                                               const std::string& accountRecoveryCode) {
    Initialize(content, hasCloseButton);
    accountRecoveryCodeText->text =
        TableNameMethods::GetLocalizedString("account_recovery_code_line", accountRecoveryCode);
}

// ---- the page

void AccountRecoveryView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, generateAccountRecoveryCodeButton, recoverAccountButton, accountRecoveryCodeDialogView,
           serverLoadingHandler);
}
void AccountRecoveryView::OnCreate() {
    SimpleCanvasView::OnCreate();
    generateAccountRecoveryCodeButton->clicked.Add(*this, [this] { GenerateAccountRecoveryCode().Forget(); });
    recoverAccountButton->clicked.Add(*this, [this] { RecoverAccount().Forget(); });
}

engine::Task<> AccountRecoveryView::GenerateAccountRecoveryCode() {
    if (!IsActive()) co_return;
    VibrationManager::OnButtonClick();
    SfxManager::Instance()->PlayGeneralClickWeak();
    const PlayerDataManager& player = *PlayerDataManager::Instance();
    if (!player.HasInternetConnectivity()) co_return co_await Manager()->ShowOfflineUnavailableDialog();

    const auto loadingView = co_await serverLoadingHandler->ShowServerLoadingView(Manager());
    std::optional<std::string> code;
    try {
        code = co_await player.BackendController().GenerateAccountRecoveryCode();
    } catch (...) {  // the backend has logged it
    }
    co_await Manager()->RemoveModalView(loadingView, !code);
    if (!code) co_return co_await ShowFailureDialog(*Manager());

    AnalyticsManagerAccountRecovery::TrackAccountRecoveryOpenCodeDialog();
    const engine::Ref dialog = engine::Instantiate(*accountRecoveryCodeDialogView, Manager()->GetNode());
    dialog->Initialize({.title = Say("account_recovery_code_dialog_title"),
                        .description = Say("account_recovery_code_dialog_description"),
                        .proceedButtonText = Say("account_recovery_code_dialog_button")},
                       true, *code);
    if (co_await Manager()->ShowDialogView(dialog, true, true) == ActionButton::Close) co_return;
    engine::Inputs().SetClipboard(*code);
    AnalyticsManagerAccountRecovery::TrackAccountRecoveryCopyCode();
    Manager()->ShowFlashDialog(Say("settings_copy_to_clipboard"));
}

// Codes of accounts that belong to somebody on the desktop store have a letter more.
static bool IsOfStoreAccount(const std::string& code) {
    return code.size() == 11 && code.back() == 'S';
}

engine::Task<> AccountRecoveryView::RecoverAccount() {
    if (!IsActive()) co_return;
    VibrationManager::OnButtonClick();
    SfxManager::Instance()->PlayGeneralClickWeak();
    PlayerDataManager& player = *PlayerDataManager::Instance();
    if (!player.HasInternetConnectivity()) co_return co_await Manager()->ShowOfflineUnavailableDialog();

    AnalyticsManagerAccountRecovery::TrackAccountRecoveryOpenClaimDialog();
    const auto [answer, code] =
        co_await Manager()->ShowTextInputDialog({.title = Say("account_recovery_input_dialog_title"),
                                                 .description = Say("account_recovery_input_dialog_description"),
                                                 .proceedButtonText = Say("account_recovery_input_dialog_button")},
                                                Say("account_recovery_input_dialog_placeholder"));
    if (answer == ActionButton::Close) co_return;
    if (IsOfStoreAccount(code) && PlatformUtils::IsSteam()) co_return co_await ShowTransferNotAllowedDialog();

    const auto loadingView = co_await serverLoadingHandler->ShowServerLoadingView(Manager());
    AnalyticsManagerAccountRecovery::TrackAccountRecoveryClaim();
    std::optional<RecoverAccountResult> result;
    try {
        result = co_await player.BackendController().RecoverAccount(code);
    } catch (...) {  // the backend has logged it
    }
    if (result == RecoverAccountResult::Success) {
        player.SetupUpAfterDataTransferIntoThisDevice();
        co_return RestartWithAccount();
    }
    co_await Manager()->RemoveModalView(loadingView);
    if (!result) co_await ShowFailureDialog(*Manager(), "dialog_oops_description", "account_recovery_no_connection");
    if (result == RecoverAccountResult::Failed) co_await ShowTransferFailedDialog();
    if (result == RecoverAccountResult::NotAllowed) co_await ShowTransferNotAllowedDialog();
}

engine::Task<> AccountRecoveryView::ShowTransferNotAllowedDialog() {
    engine::LogInfo("Do not allow recovery code from another Steam on steam platform");
    return Manager()->ShowOkDialog({.title = Say("account_recovery_steam_disallowed_title"),
                                    .description = Say("account_recovery_steam_disallowed_description")});
}
engine::Task<> AccountRecoveryView::ShowTransferFailedDialog() {
    return Manager()->ShowOkDialog({.title = Say("account_recovery_steam_disallowed_title"),
                                    .description = Say("account_recovery_failed_descritpion")});
}

}  // namespace Durazi
