#include "game/hosted/hosted_services.h"

#include "game/hosted/social_login.h"
#include "game/playerdata/player_data_manager.h"

template struct engine::Registered<Durazi::HostedServices>;

namespace Durazi {

void HostedServices::OnCreate() {
    auto& player = *GetNode().Get<PlayerDataManager>();
    player.googleLoginController = std::make_unique<GoogleLoginController>();
    player.facebookLoginController = std::make_unique<FacebookLoginController>();
    player.appleLoginController = std::make_unique<AppleSignInController>();
}

}  // namespace Durazi
