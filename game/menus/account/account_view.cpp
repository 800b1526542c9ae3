#include "game/menus/account/account_view.h"

#include "engine/base/scoped_flag.h"
#include "engine/program/application.h"
#include "engine/ui/button.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"
#include "game/hosted/hosted_backend_config.h"
#include "game/hosted/hosted_services.h"
#include "game/hosted/play_fab_backend_controller.h"
#include "game/menus/account/account_recovery_view.h"
#include "game/playerdata/analytics_events.h"
#include "game/playerdata/player_data_manager.h"
#include "game/shell/failure_dialog.h"
#include "game/shell/server_loading_handler.h"
#include "game/ui/navigation/group_key_responder.h"

template struct engine::Registered<Durazi::AccountBindingRow>;
template struct engine::Registered<Durazi::AccountView>;

namespace Durazi {

static constexpr const char* showLoginScreenKey = "ShowLoginScreen";  // the welcome screen reads it

static std::string Say(const std::string& key) {
    return TableNameMethods::GetLocalizedString(key);
}

// ---- another service

void AccountBindingRow::Fields(engine::FieldList& f) {
    FIELDS(f, alreadyConnectedButton, connectButton);
}
void AccountBindingRow::Initialize(ISocialLoginControllerBase& socialLoginController) {
    loginController_ = &socialLoginController;
    alreadyConnectedButton->interactable = false;  // until the account is known
    connectButton->clicked.Add(*this, [this] { connectButtonClicked.Raise(*this); });
    alreadyConnectedButton->clicked.Add(*this, [this] { alreadyConnectedButtonClicked.Raise(*this); });
}
void AccountBindingRow::SetState(bool connected) {
    isConnected_ = connected;
    for (auto& button : {connectButton, alreadyConnectedButton})
        button->interactable = loginController_->IsSupportedInCurrentPlatform();
    alreadyConnectedButton->GetNode().SetActive(connected);
    connectButton->GetNode().SetActive(!connected);
    // The keys only know the button that was there when they came.
    auto& keys = *GetNode().Get<Halix::KeyboardNavigation::GroupKeyResponder>();
    const bool hasKeys = keys.Activated();
    if (hasKeys) keys.Deactivate(nullptr);
    keys.ReinitializeWithChildResponders();
    if (hasKeys) keys.Activate(nullptr, keys.Focused());
}

// ---- the page

void AccountView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, accountTransferButton, accountIdText, accountIdCopyButton, accountRecoveryViewTemplate,
           accountLoginSection, googleAccountBindingRow, facebookAccountBindingRow, appleAccountBindingRow,
           signOutButton, deleteAccountButton, serverLoadingHandler);
}
void AccountView::OnCreate() {
    SimpleCanvasView::OnCreate();
    const PlayerDataManager& player = *PlayerDataManager::Instance();
    googleAccountBindingRow->Initialize(*player.googleLoginController);
    facebookAccountBindingRow->Initialize(*player.facebookLoginController);
    appleAccountBindingRow->Initialize(*player.appleLoginController);
    for (auto& row : Rows()) {
        row->connectButtonClicked.Add(*this, [this](auto& one) { HandleConnectButtonClicked(one).Forget(); });
        row->alreadyConnectedButtonClicked.Add(*this,
                                               [this](auto& one) { HandleDisconnectButtonClicked(one).Forget(); });
    }
    // Without a connection nobody knows the account yet. It comes as soon as there is one.
    ForEach(*this, player.BackendController().playerServerDataProperty.Values(),
            [this](const PlayerServerData& account) {
                accountIdText->text = account.RemoteId();
                if (!accountInfo_) UpdateAccountBindingRowsState().Forget();
            })
        .Forget();
    accountTransferButton->clicked.Add(*this, [this] { HandleAccountTransferButtonClicked(); });
    accountIdCopyButton->clicked.Add(*this, [this] { HandleAccountIdCopyButtonClicked(); });
    signOutButton->clicked.Add(*this, [this] { HandleSignOutButtonClicked().Forget(); });
    deleteAccountButton->clicked.Add(*this, [this] { HandleDeleteAccountButtonClicked().Forget(); });
    if (PlayerDataManager::UseMacOrPcBehaviour())  // desktops show no sign-in that could bring the account back
        for (auto* node : {&*accountLoginSection, &signOutButton->GetNode(), &deleteAccountButton->GetNode()})
            node->SetActive(false);
}

bool AccountView::StartChange() {
    if (!IsActive()) return false;
    if (!PlayerDataManager::Instance()->HasInternetConnectivity()) {
        Manager()->ShowOfflineUnavailableDialog().Forget();
        return false;
    }
    if (!accountInfo_) return false;
    VibrationManager::OnButtonClick();
    SfxManager::Instance()->PlayGeneralClickWeak();
    return true;
}

engine::Task<bool> AccountView::Confirm(std::string question, std::string buttonKey) {
    const std::string key = "account_view_" + question;
    co_return co_await Manager()->ShowOkOrCancelLoadingDialog({.title = Say(key + "_dialog_title_text"),
                                                               .description = Say(key + "_dialog_description"),
                                                               .proceedButtonText = Say(key + buttonKey)}) ==
        DialogView::ActionButton::Proceed;
}

void AccountView::HandleAccountTransferButtonClicked() {
    if (StartChange()) PushViewTemplate(accountRecoveryViewTemplate).Forget();
}
void AccountView::HandleAccountIdCopyButtonClicked() {
    if (!IsActive()) return;
    VibrationManager::OnButtonClick();
    SfxManager::Instance()->PlayGeneralClickWeak();
    engine::Inputs().SetClipboard(accountIdText->text);
    Manager()->ShowFlashDialog(Say("settings_copy_to_clipboard"));
}

// ---- what opens the account

std::array<engine::Ref<AccountBindingRow>, 3> AccountView::Rows() const {
    return {googleAccountBindingRow, facebookAccountBindingRow, appleAccountBindingRow};
}
engine::Task<> AccountView::UpdateAccountBindingRowsState() {
    accountInfo_ = co_await PlayerDataManager::Instance()->BackendController().GetUserAccountInfo();
    googleAccountBindingRow->SetState(accountInfo_->googleInfo.has_value());
    facebookAccountBindingRow->SetState(accountInfo_->facebookInfo.has_value());
    appleAccountBindingRow->SetState(accountInfo_->appleAccountInfo.has_value());
}
bool AccountView::HasSocialLinkage() const {
    return accountInfo_ && (accountInfo_->googleInfo || accountInfo_->facebookInfo || accountInfo_->appleAccountInfo);
}

engine::Task<> AccountView::HandleConnectButtonClicked(engine::Ref<AccountBindingRow> row) {
    if (isDuringLogin_ || !StartChange()) co_return;
    const engine::ScopedFlag loggingIn(isDuringLogin_);
    co_await HandleSignIn(row);
}
engine::Task<> AccountView::HandleSignIn(engine::Ref<AccountBindingRow> row) {
    if (HasSocialLinkage()) {
        if (!co_await Confirm("connected_to_other_social", "_button_text")) co_return;
        co_await UnlinkAllSocialBinding();
    }
    ISocialLoginControllerBase& service = row->Controller();
    const auto identity = co_await service.Login();
    if (!identity) co_return;
    const bool isLinked = co_await service.IsUserIdAlreadyLinkedToAccount(identity->userId);
    if (isLinked && !co_await Confirm("already_connected")) co_return;
    co_await service.BindAccountToSocialPlatform(*identity);
    service.SetAccountInfo(*accountInfo_, *identity);
    AnalyticsManagerAccount::TrackAccountLink(accountInfo_->appleAccountInfo ? "apple"
                                              : accountInfo_->facebookInfo   ? "facebook"
                                              : accountInfo_->googleInfo     ? "google"
                                                                             : "none");
    row->SetState(true);
}

engine::Task<> AccountView::HandleDisconnectButtonClicked(engine::Ref<AccountBindingRow> row) {
    if (!StartChange() || !co_await Confirm("disconnect")) co_return;
    Disconnect(row).Forget();
    AnalyticsManagerAccount::TrackAccountUnlink();
}
engine::Task<> AccountView::Disconnect(engine::Ref<AccountBindingRow> row) {
    co_await row->Controller().UnlinkAccount(*accountInfo_);
    row->Controller().ClearAccountInfo(*accountInfo_);
    row->SetState(false);
}
engine::Task<> AccountView::UnlinkAllSocialBinding() {
    for (auto& row : Rows())
        if (row->IsConnected()) co_await Disconnect(row);
}

// ---- leaving

engine::Task<> AccountView::HandleSignOutButtonClicked() {
    if (!StartChange() || !co_await Confirm("sign_out")) co_return;
    co_await UpdateAccountBindingRowsState();
    if (!HasSocialLinkage() && !co_await Confirm("sign_out_without_binding")) co_return;
    std::exception_ptr error;
    try {
        co_await HostedBackend().UnlinkAndroidDeviceId({DeviceUniqueIdentifier()});
        AnalyticsManagerAccount::TrackAccountLogoutFinish();
        PlayerDataManager::Instance()->ResetAfterLogout();
    } catch (...) {
        error = std::current_exception();
    }
    engine::Prefs().SetInt(showLoginScreenKey, 1);
    RestartWithAccount();
    if (error) std::rethrow_exception(error);
}

engine::Task<> AccountView::HandleDeleteAccountButtonClicked() {
    if (!StartChange() || !co_await Confirm("delete_account")) co_return;
    const auto loadingView = co_await serverLoadingHandler->ShowServerLoadingView(Manager());
    bool isDeleted = false;
    try {
        (void)co_await HostedBackend().DeleteAccount({});  // whatever opens it goes with it
        isDeleted = true;
    } catch (const std::exception& error) {
        engine::LogError("The account can't be deleted: {0}", error.what());
    }
    if (!isDeleted) {
        co_await Manager()->RemoveModalView(loadingView);
        co_return co_await ShowFailureDialog(*Manager(), "account_delete_failed");
    }
    PlayerDataManager::Instance()->FactoryReset();
    engine::Prefs().SetInt(showLoginScreenKey, 1);
    engine::App().Quit();
}

}  // namespace Durazi
