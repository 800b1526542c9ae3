// Shows the one decorative ball that fits the game mode and the screen.
#pragma once
#include "engine/objects/scene.h"

namespace Durazi {

enum class GameModeType;

class HandBallManager final : public engine::Component {
public:
    engine::Ref<engine::Node> catchLandingHandBall, slashLandingHandBall, catchGameplayHandBall, slashGameplayHandBall;
    void Fields(engine::FieldList&) override;
    void SetGameMode(GameModeType gameModeType, bool isForGameplay);
};

}  // namespace Durazi
