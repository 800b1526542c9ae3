// The engines of a play, one for each player.
#pragma once
#include "game/content/config/gameplay_config.h"
#include "game/gameplay/game_engine.h"

namespace Lumora {
class BodyPoseDetectionManager;
}

namespace Durazi {

class GameLifeCycleController;
class GamePlayUIController;
class GameSetup;
class GameSoundEffectConfigurator;
class GameTimeController;
class KeySoundController;

class GameEngineManager final : public engine::Component {
public:
    engine::Asset<NoteSkinConfig> noteSkinConfig;
    engine::Ref<GameTimeController> gameTimeController;
    engine::Ref<KeySoundController> keySoundController;
    engine::Ref<GameSoundEffectConfigurator> gameSoundEffectConfigurator;
    engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager;
    engine::Ref<GameSetup> gameSetupController;
    engine::Ref<GameLifeCycleController> gameLifeCycleController;
    engine::Ref<GamePlayUIController> gamePlayUIController;
    engine::Asset<OnePlayerGameEngine> gameEngineTemplate;  // of the mode
    engine::Event<> EnginesCreated;

    void Initialize(const GameplayConfig& gameplayConfig, PlaySettings settings);
    void OnGameStart();  // throws when a player has no chart; then nothing has started

    const PlaySettings& Settings() const { return settings_; }
    const std::vector<engine::Ref<OnePlayerGameEngine>>& AllGameEngines() const { return onePlayerGameEngines_; }
    OnePlayerGameEngine& FirstPlayerGameEngine() const { return *onePlayerGameEngines_.at(0); }
    OnePlayerGameEngine& SecondPlayerGameEngine() const { return *onePlayerGameEngines_.at(1); }
    std::vector<ToggleStateManagerCore*> ToggleStateManagers() const;
    std::vector<TargetGenerationCore*> AllTargetGenerators() const;  // active or not
    std::vector<TargetGenerationCore*> AprilFoolTargetGenerators() const;

    void RemoveAllNotes();
    void PrepareForTimeTravelBack();

    void QuickEndGameWithAPForDebugging();
    void QuickEndGameWithRandomStatsForDebugging();

    void Fields(engine::FieldList&) override;

private:
    PlaySettings settings_;
    std::vector<engine::Ref<OnePlayerGameEngine>> onePlayerGameEngines_;  // by player
};

}  // namespace Durazi
