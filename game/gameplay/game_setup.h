// What a play knows of the pages that lead into it and interrupt it.
#pragma once
#include "engine/async/event.h"
#include "engine/async/task.h"

namespace Durazi {

class ActionSetupController;
class GameStatsController;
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

class GameSetup {
public:
    virtual ~GameSetup() = default;
    engine::Event<> SetupStarted, SetupSucceed;
    engine::Event<> CloseClicked, RetryClicked;
    engine::Event<> DeathPageFinishedDisplay;
    engine::Event<GameSetupState, GameSetupState> SetupStateChanged;  // from, to

    virtual GameSetupState GetSetupState() const = 0;

    // Each player's, before the set-up begins.
    virtual void RegisterActionSetupController(ActionSetupController& actionSetupController) = 0;
    virtual void RegisterLifeController(LifeController& lifeController) = 0;
    virtual void RegisterGameStatsController(GameStatsController& gameStatsController) = 0;

    virtual engine::Task<> HidePages() = 0;  // the song has been played to its end, and nothing interrupts it any more
};

}  // namespace Durazi
