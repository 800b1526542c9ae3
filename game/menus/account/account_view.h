// The player's account, when it lives on a server: who it is, what opens it, how to move or leave it.
#pragma once
#include "game/playerdata/backend/social_login.h"
#include "game/shell/dialog_view.h"

namespace Durazi {

class AccountRecoveryView;
class ServerLoadingHandler;

// Another service that may open the account.
class AccountBindingRow final : public engine::Component {
public:
    engine::Ref<engine::Button> alreadyConnectedButton, connectButton;
    void Fields(engine::FieldList&) override;

    void Initialize(ISocialLoginControllerBase& socialLoginController);
    ISocialLoginControllerBase& Controller() const { return *loginController_; }
    void SetState(bool connected);
    bool IsConnected() const { return isConnected_; }

    engine::Event<AccountBindingRow&> connectButtonClicked, alreadyConnectedButtonClicked;

private:
    ISocialLoginControllerBase* loginController_ = nullptr;  // lives with the player's data
    bool isConnected_ = false;
};

class AccountView final : public SimpleCanvasView {
public:
    engine::Ref<engine::Button> accountTransferButton, accountIdCopyButton, signOutButton, deleteAccountButton;
    engine::Ref<engine::Text> accountIdText;
    engine::Asset<AccountRecoveryView> accountRecoveryViewTemplate;
    engine::Ref<engine::Node> accountLoginSection;
    engine::Ref<AccountBindingRow> googleAccountBindingRow, facebookAccountBindingRow, appleAccountBindingRow;
    engine::Asset<ServerLoadingHandler> serverLoadingHandler;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    ViewIdentifier Identifier() const override { return ViewIdentifier::Account; }
    ControlConfig Controls() const override { return ControlConfig::Back; }

private:
    // False: the account can't be changed now. Who is offline is told so.
    bool StartChange();
    void HandleAccountTransferButtonClicked();
    void HandleAccountIdCopyButtonClicked();
    engine::Task<> HandleSignOutButtonClicked();
    engine::Task<> HandleDeleteAccountButtonClicked();
    engine::Task<> HandleConnectButtonClicked(engine::Ref<AccountBindingRow> row);
    engine::Task<> HandleDisconnectButtonClicked(engine::Ref<AccountBindingRow> row);

    std::array<engine::Ref<AccountBindingRow>, 3> Rows() const;
    engine::Task<> UpdateAccountBindingRowsState();
    bool HasSocialLinkage() const;
    engine::Task<> HandleSignIn(engine::Ref<AccountBindingRow> row);
    engine::Task<> Disconnect(engine::Ref<AccountBindingRow> row);
    engine::Task<> UnlinkAllSocialBinding();
    engine::Task<bool> Confirm(std::string question, std::string buttonKey = "_dialog_button_text");

    std::optional<UserAccountInfo> accountInfo_;  // none until it is loaded
    bool isDuringLogin_ = false;
};

}  // namespace Durazi
