// Everything that belongs to one player's side of a play. Its template has the lanes or places of one mode.
#pragma once
#include "game/content/beatmap/beatmap_preparer.h"
#include "game/content/beatmap/visual_beatmap.h"
#include "game/content/config/gameplay_config.h"
#include "game/content/config/skins.h"
#include "game/gameplay/game_stats.h"
#include "game/gameplay/life.h"

namespace engine {
class Camera;
}

namespace Durazi {

class GameEffectController;
class GameEngineManager;
class PlayerGameControlManager;
class TargetEffectPlayer;
class TargetGenerationCore;
class ToggleStateManagerCore;
class WheelActivationController;

class OnePlayerGameEngine : public engine::Component {
public:
    engine::Ref<BeatmapController> beatmapController;
    engine::Ref<VisualBeatmapController> visualBeatmapController;
    engine::Ref<LifeController> lifeController;
    engine::Ref<GameStatsController> gameStatsController;
    engine::Ref<Lumora::ExerciseCalculator> exerciseCalculator;
    engine::Ref<ToggleStateManagerCore> toggleStateManager;
    engine::Ref<GameEffectController> gameEffectController;
    engine::Ref<PlayerGameControlManager> playerGameControlManager;
    engine::Ref<engine::Camera> mainCamera;
    std::vector<engine::Ref<TargetGenerationCore>> spawners;  // none listed: all that are below the engine
    std::vector<engine::Ref<TargetGenerationCore>> aprilFoolCollaboratorSpawners;  // neither set up nor loaded here
    std::vector<engine::Ref<TargetEffectPlayer>> spawnerCommonDelegateEffectPlayers;

    virtual void Initialize(int playerIndex, const GameplayConfig& gameplayConfig, const GameEngineManager& shared);
    void OnGameStart();  // throws when this player has no chart

    const BeatmapInfo* GetBeatmapInfo() const { return gameplayConfig_.GetBeatmapInfo(playerIndex_); }
    int PlayerIndex() const { return playerIndex_; }
    int TotalNotes() const { return totals_.totalNotes; }
    int TotalWeight() const { return totals_.totalWeight; }

    // Far enough apart for the players never to see each other's world.
    static engine::vec3 RootLocalPosition(int playerIndex) { return {10000.f * float(playerIndex), 0, 0}; }

    void Fields(engine::FieldList&) override;
    void OnCreate() override;

private:
    void LoadBeatmapToSpawners(const PreparedBeatmap& beatmap);

    int playerIndex_ = 0;
    GameplayConfig gameplayConfig_;
    GameStatsController::ScoreComputingContext totals_;
};

class CatchOnePlayerGameEngine final : public OnePlayerGameEngine {
public:
    engine::Ref<WheelActivationController> wheelActivationController;
    void Initialize(int playerIndex, const GameplayConfig& gameplayConfig, const GameEngineManager& shared) override;
    void Fields(engine::FieldList&) override;
};
class SlashOnePlayerGameEngine final : public OnePlayerGameEngine {};

}  // namespace Durazi
