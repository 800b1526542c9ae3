// Signs a player in by a name that they have elsewhere, and makes this device open that account from now on.
#pragma once
#include "game/shell/view.h"

namespace engine {
class Button;
}

namespace Durazi {

class ISocialLoginControllerBase;
class PlayerDataManager;
class ServerLoadingView;
struct UserAuthInfo;

class LoginView final : public SimpleCanvasView {
public:
    engine::Ref<engine::Button> signInWithGoogleButton, signInWithFacebookButton, signInWithAppleButton;
    engine::Asset<ServerLoadingView> serverLoadingViewTemplate;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    engine::Event<> StartButtonClicked;  // the player is signed in; a loading view lies over this one

    ViewIdentifier Identifier() const override { return ViewIdentifier::LoginView; }
    ControlConfig Controls() const override { return ControlConfig::Back; }

private:
    using Service = std::unique_ptr<ISocialLoginControllerBase> PlayerDataManager::*;
    engine::Task<> SignIn(Service service, std::string loginMethod);
    engine::Task<> OpenAccount(Service service, UserAuthInfo identity, std::string loginMethod);
    engine::Task<> ReloadMainScene(bool newlyCreated);

    bool isLoggingIn_ = false;
};

}  // namespace Durazi
