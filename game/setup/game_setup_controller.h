// Leads the players into the song, and shows what interrupts it. So far everybody is ready at once, and keys pause (P
// or Space), retry (R) and leave (L).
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

class GameSetupControllerV3 final : public engine::Component {
public:
    static constexpr float deathPageSeconds = 2;

    engine::Ref<engine::Node> pausePage;  // seen while the game pauses

    engine::Event<> SetupStarted, SetupSucceed;
    engine::Event<> CloseClicked, RetryClicked;
    engine::Event<> DeathPageFinishedDisplay;
    engine::Event<GameSetupState, GameSetupState> SetupStateChanged;  // from, to

    GameSetupState SetupState() const { return setupState_; }
    void StartRunning();
    void RegisterLifeController(LifeController& lifeController);

    void Pause();
    void Resume();
    void Retry() { RetryClicked.Raise(); }
    void Close() { CloseClicked.Raise(); }

    void Fields(engine::FieldList&) override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    void ChangeState(GameSetupState state);
    engine::Task<> ShowDeathPage();
    GameSetupState setupState_ = GameSetupState::None;
};

}  // namespace Durazi
