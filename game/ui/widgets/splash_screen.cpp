#include "game/ui/widgets/splash_screen.h"

#include "engine/animation/feedback.h"
#include "engine/base/log.h"
#include "game/ui/widgets/video_player.h"

using namespace engine;
template struct engine::Registered<Halix::HalixSplashScreen>;

namespace Halix {

void HalixSplashScreen::Fields(FieldList& f) {
    FIELDS(f, videoPlayer, revealAnimator);
}

Task<> HalixSplashScreen::Play() {
    co_await Until([player = videoPlayer] { return player->IsPrepared(); });
    co_await revealAnimator->Play();
    videoPlayer->Play();
    co_await Until([player = videoPlayer] { return !player->IsPlaying(); });
}

void HalixSplashScreen::Dismiss() {
    HideAndRelease().Forget();
}
Task<> HalixSplashScreen::HideAndRelease() {
    try {
        co_await revealAnimator->Play({.reversed = true});
    } catch (const std::exception& error) {  // or it would cover the screen for good
        LogError("{0}: {1}", Describe(), error.what());
    }
    GetNode().Destroy();
}

}  // namespace Halix
