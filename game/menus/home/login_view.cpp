#include "game/menus/home/login_view.h"

#include "engine/base/log.h"
#include "engine/base/scoped_flag.h"
#include "engine/base/storage.h"
#include "engine/ui/button.h"
#include "game/core/localization.h"
#include "game/menus/home/welcome_screen_view.h"
#include "game/playerdata/analytics_events.h"
#include "game/playerdata/player_data_manager.h"
#include "game/shell/loading_view.h"
#include "game/shell/view_manager.h"

template struct engine::Registered<Durazi::LoginView>;

namespace Durazi {

void LoginView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, signInWithGoogleButton, signInWithFacebookButton, signInWithAppleButton, serverLoadingViewTemplate);
}
void LoginView::OnCreate() {
    SimpleCanvasView::OnCreate();
    const auto connect = [this](engine::Button& button, Service service, const char* loginMethod) {
        button.clicked.Add(*this, [this, service, loginMethod] { SignIn(service, loginMethod).Forget(); });
    };
    connect(*signInWithGoogleButton, &PlayerDataManager::googleLoginController, "google");
    connect(*signInWithFacebookButton, &PlayerDataManager::facebookLoginController, "facebook");
    connect(*signInWithAppleButton, &PlayerDataManager::appleLoginController, "apple");
    signInWithAppleButton->GetNode().SetActive(false);  // no phone that this page is for knows that service
}

engine::Task<> LoginView::SignIn(Service service, std::string loginMethod) {
    if (!IsActive() || isLoggingIn_) co_return;
    const engine::ScopedFlag loggingIn(isLoggingIn_);
    const std::optional<UserAuthInfo> identity = co_await ((*PlayerDataManager::Instance()).*service)->Login();
    if (!identity) co_return;

    co_await Manager()->Turn();
    const engine::Ref spinner = Instantiate(*serverLoadingViewTemplate, Manager()->GetNode());
    spinner->Initialize(true, true);
    spinner->StartLoading();
    co_await PushView(spinner);
    std::string problem;
    try {
        co_await OpenAccount(service, *identity, loginMethod);
        co_return;
    } catch (const std::exception& error) {
        problem = error.what();
    }
    engine::LogWarning("The sign-in with {0} failed: {1}", loginMethod, problem);
    co_await Manager()->GoBackTo(*this);
    co_await Manager()->ShowOkDialog({.title = TableNameMethods::GetLocalizedString("welcome_sign_in"),
                                      .description = TableNameMethods::GetLocalizedString("sign_in_failed")});
}

engine::Task<> LoginView::OpenAccount(Service service, UserAuthInfo identity, std::string loginMethod) {
    auto& player = *PlayerDataManager::Instance();
    co_await player.BackendController().WaitForInitializedConnectionState(engine::EndOf(*this));
    const bool newlyCreated = co_await (player.*service)->OpenAccount(identity);
    AnalyticsManagerAccount::TrackAccountLoginFinish(loginMethod);
    co_await ReloadMainScene(newlyCreated);
}

// A player whose account is older than this device's first start needs no first steps.
engine::Task<> LoginView::ReloadMainScene(bool newlyCreated) {
    auto& player = *PlayerDataManager::Instance();
    if (!newlyCreated) player.SetupUpAfterDataTransferIntoThisDevice();
    engine::Prefs().SetInt(WelcomeScreenView::showLoginScreenKey, 0);
    co_await player.BackendController().Initialize();
    player.LoadAll();
    StartButtonClicked.Raise();
}

}  // namespace Durazi
