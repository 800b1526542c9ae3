// What a play knows of the pages that lead into it and interrupt it.
#pragma once
#include "engine/objects/scene.h"

namespace Durazi {

class LifeController;

enum class GameSetupState {
    None,
    HeightSelectionSetupPage,
    TiltSetupPage,
    PlayerPositionPage,
    ActionSetupPage,
    PlayingPage,
    PausePage,
    DeathPage,
    SetupTipsPage
};

class GameSetup : public engine::Component {
public:
    engine::Event<> SetupStarted, SetupSucceed;
    engine::Event<> CloseClicked, RetryClicked;
    engine::Event<> DeathPageFinishedDisplay;
    engine::Event<GameSetupState, GameSetupState> SetupStateChanged;  // from, to

    virtual GameSetupState SetupState() const = 0;
    virtual void RegisterLifeController(LifeController& lifeController) = 0;
};

}  // namespace Durazi
