#include "game/setup/game_setup_controller.h"

#include "engine/input/input.h"
#include "game/gameplay/life.h"

template struct engine::Registered<Durazi::GameSetupControllerV3>;

namespace Durazi {

using enum GameSetupState;

void GameSetupControllerV3::Fields(engine::FieldList& f) {
    FIELDS(f, Optional(pausePage));
}

void GameSetupControllerV3::ChangeState(GameSetupState state) {
    const GameSetupState from = std::exchange(setupState_, state);
    if (pausePage) pausePage->SetActive(state == PausePage);
    engine::Inputs().SetCursorVisible(state == PausePage);
    SetupStateChanged.Raise(from, state);
}

void GameSetupControllerV3::StartRunning() {
    SetupStarted.Raise();
    ChangeState(PlayingPage);
    SetupSucceed.Raise();
}
void GameSetupControllerV3::Pause() {
    if (setupState_ == PlayingPage) ChangeState(PausePage);
}
void GameSetupControllerV3::Resume() {
    if (setupState_ == PausePage) ChangeState(PlayingPage);
}

void GameSetupControllerV3::RegisterLifeController(LifeController& lifeController) {
    lifeController.Died.Add(*this, [this](LifeController&) {
        if (setupState_ == PlayingPage) ShowDeathPage().Forget();
    });
}
engine::Task<> GameSetupControllerV3::ShowDeathPage() {
    ChangeState(DeathPage);
    co_await engine::Seconds(deathPageSeconds);
    DeathPageFinishedDisplay.Raise();
}

void GameSetupControllerV3::OnDestroy() {
    engine::Inputs().SetCursorVisible(true);
}

void GameSetupControllerV3::OnUpdate() {
    using engine::Key;
    auto& keys = engine::Inputs();
    if (keys.WentDown(Key::P) || keys.WentDown(Key::Space)) setupState_ == PausePage ? Resume() : Pause();
    if (keys.WentDown(Key::R)) Retry();
    if (keys.WentDown(Key::L)) Close();
}

}  // namespace Durazi
