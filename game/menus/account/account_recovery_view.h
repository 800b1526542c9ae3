// Moves an account to another device: the old one shows a code, the new one takes it.
#pragma once
#include "game/shell/dialog_view.h"

namespace Durazi {

class ServerLoadingHandler;

class AccountRecoveryCodeDialogView final : public DialogView {
public:
    engine::Ref<engine::Text> accountRecoveryCodeText;
    void Fields(engine::FieldList&) override;

    using DialogView::Initialize;
    void Initialize(const DialogContent& content, bool hasCloseButton, const std::string& accountRecoveryCode);
};

class AccountRecoveryView final : public SimpleCanvasView {
public:
    engine::Ref<engine::Button> generateAccountRecoveryCodeButton, recoverAccountButton;
    engine::Asset<AccountRecoveryCodeDialogView> accountRecoveryCodeDialogView;
    engine::Asset<ServerLoadingHandler> serverLoadingHandler;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    ViewIdentifier Identifier() const override { return ViewIdentifier::AccountRecovery; }
    ControlConfig Controls() const override { return ControlConfig::Back; }

private:
    engine::Task<> GenerateAccountRecoveryCode();
    engine::Task<> RecoverAccount();
    engine::Task<> ShowTransferNotAllowedDialog();
    engine::Task<> ShowTransferFailedDialog();
};

// Begins the menus anew, with the account that this device opens now.
void RestartWithAccount();

}  // namespace Durazi
