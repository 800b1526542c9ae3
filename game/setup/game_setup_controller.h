// Leads the players into the song, and shows what interrupts it. So far everybody is ready at once, and keys pause (P
// or Space), retry (R) and leave (L).
#pragma once
#include "game/gameplay/game_setup.h"

namespace Durazi {

class GameSetupControllerV3 final : public GameSetup {
public:
    static constexpr float deathPageSeconds = 2;

    engine::Ref<engine::Node> pausePage;  // seen while the game pauses

    GameSetupState SetupState() const override { return setupState_; }
    void StartRunning();
    void RegisterLifeController(LifeController& lifeController) override;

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
