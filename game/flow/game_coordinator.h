// The root of every gameplay scene: takes what was chosen, starts the play, and goes on when it has ended.
#pragma once
#include "game/content/config/gameplay_config.h"
#include "game/content/config/skins.h"

namespace Durazi {

class GameDataManager;
class GameLifeCycleController;
class GameSetupControllerV3;
class GameTutorialController;
struct EndGameInfo;

class GameCoordinator final : public engine::Component {
public:
    engine::Ref<GameLifeCycleController> gameLifeCycleController;
    engine::Ref<GameSetupControllerV3> gameSetupController;
    engine::Ref<GameTutorialController> gameTutorialController;
    engine::Ref<GameDataManager> gameDataManager;
    engine::Asset<NoteSkinConfig> noteSkinConfig;

    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnStart() override { Begin().Forget(); }

private:
    engine::Task<> Begin();
    void StartRunningAfterSetup();
    engine::Task<> HandleGameEnded(std::shared_ptr<EndGameInfo> info);
    void KeepWhatHappened(EndGameInfo& info);
    GameplayConfig gameplayConfig_;
};

// What the launch options --song, --mode, --difficulty and --players ask for, or nothing. Throws with a text for the
// player when there is no such song or chart.
std::optional<GameplayConfig> GameplayConfigAtLaunch();

}  // namespace Durazi
