#include "game/stage/hand_ball_manager.h"

#include "game/content/game_mode.h"

template struct engine::Registered<Durazi::HandBallManager>;

namespace Durazi {

void HandBallManager::Fields(engine::FieldList& f) {
    FIELDS(f, catchLandingHandBall, slashLandingHandBall, catchGameplayHandBall, slashGameplayHandBall);
}
void HandBallManager::SetGameMode(GameModeType gameModeType, bool isForGameplay) {
    bool isCatch = gameModeType == GameModeType::Catch, isSlash = gameModeType == GameModeType::Slash;
    catchLandingHandBall->SetActive(isCatch && !isForGameplay);
    slashLandingHandBall->SetActive(isSlash && !isForGameplay);
    catchGameplayHandBall->SetActive(isCatch && isForGameplay);
    slashGameplayHandBall->SetActive(isSlash && isForGameplay);
}

}  // namespace Durazi
