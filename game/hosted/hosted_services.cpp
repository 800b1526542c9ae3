#include "game/hosted/hosted_services.h"

#include "engine/async/service.h"
#include "game/hosted/play_fab_backend_controller.h"
#include "game/hosted/social_login.h"
#include "game/playerdata/player_data_manager.h"

template struct engine::Registered<Durazi::HostedServices>;

namespace Durazi {

struct SwitchesOfRun {
    std::optional<DebugSettings> handedOver;
};
void HandOverSwitches() {
    engine::Service<SwitchesOfRun>().handedOver = PlayerDataManager::Instance()->debugSettings;
}

void HostedServices::OnCreate() {
    auto& player = *GetNode().Get<PlayerDataManager>();
    if (const auto switches = std::exchange(engine::Service<SwitchesOfRun>().handedOver, {}))
        player.debugSettings = *switches;
    player.googleLoginController = std::make_unique<GoogleLoginController>();
    player.facebookLoginController = std::make_unique<FacebookLoginController>();
    player.appleLoginController = std::make_unique<AppleSignInController>();
    if (player.debugSettings.usePlayFabBackend)
        player.playFabBackendController = std::make_unique<PlayFabBackendController>(player.sharedConfigs);
}

bool IsAccountHosted() {
    return dynamic_cast<PlayFabBackendController*>(&PlayerDataManager::Instance()->BackendController());
}
PlayFabBackendController& HostedBackend() {
    return dynamic_cast<PlayFabBackendController&>(PlayerDataManager::Instance()->BackendController());
}

}  // namespace Durazi
