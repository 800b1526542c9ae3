#include "game/gameplay/game_engine.h"

#include "engine/graphics/camera.h"
#include "game/bodypose/body_pose_detection_manager.h"
#include "game/bodypose/motion_detectors.h"
#include "game/gameplay/control_managers.h"
#include "game/gameplay/game_engine_manager.h"
#include "game/gameplay/game_life_cycle.h"
#include "game/gameplay/game_setup.h"
#include "game/gameplay/game_time.h"
#include "game/gameplay/note_effects.h"
#include "game/gameplay/note_spawner.h"
#include "game/gameplay/toggle_state_manager.h"
#include "game/gameplay/wheel.h"
#include "game/playerdata/player_data_manager.h"

template struct engine::Registered<Durazi::CatchOnePlayerGameEngine>;
template struct engine::Registered<Durazi::SlashOnePlayerGameEngine>;

namespace Durazi {

void OnePlayerGameEngine::Fields(engine::FieldList& f) {
    FIELDS(f, beatmapController, visualBeatmapController, lifeController, gameStatsController, exerciseCalculator,
           toggleStateManager, gameEffectController, playerGameControlManager, mainCamera, spawners,
           aprilFoolCollaboratorSpawners, spawnerCommonDelegateEffectPlayers);
}

void OnePlayerGameEngine::OnCreate() {
    if (!spawners.empty()) return;
    for (auto* spawner : GetNode().GetInTree<TargetGenerationCore>(true)) spawners.push_back(*spawner);
}

void OnePlayerGameEngine::Initialize(int playerIndex, const GameplayConfig& gameplayConfig,
                                     const GameEngineManager& shared) {
    playerIndex_ = playerIndex;
    gameplayConfig_ = gameplayConfig;
    gameEffectController->Initialize(shared.keySoundController, shared.gameSoundEffectConfigurator,
                                     shared.gameTimeController);
    for (auto& player : spawnerCommonDelegateEffectPlayers) player->SetGameEffectController(gameEffectController);
    for (auto& spawner : spawners) {
        spawner->Initialize(toggleStateManager, shared.gameTimeController, gameStatsController, gameEffectController,
                            shared.noteSkinConfig, spawnerCommonDelegateEffectPlayers);
        if (auto* frantic = dynamic_cast<CrazyNoteSpawnerCore*>(&*spawner))
            frantic->SetCrazyMotionDetector(playerGameControlManager->mainCrazyMotionDetector);
    }

    gameStatsController->Initialize(playerIndex, *lifeController, *exerciseCalculator);
    gameStatsController->ResetStats();
    lifeController->Initialize(playerIndex, *gameStatsController);
    shared.gameSetupController->RegisterLifeController(*lifeController);
    exerciseCalculator->bodyDetector = shared.bodyPoseDetectionManager;
    exerciseCalculator->playerIndex = playerIndex;
    exerciseCalculator->Reset();
    playerGameControlManager->Initialize(playerIndex, shared.bodyPoseDetectionManager);

    GetNode().position = RootLocalPosition(playerIndex);
    if (gameplayConfig.numOfPlayers == 2) {  // each sees their own world in their half of the screen
        const float left = 0.5f * float(playerIndex);
        for (auto* camera : GetNode().GetInTree<engine::Camera>()) {
            camera->viewport = {{left, 0}, {left + 0.5f, 1}};
            camera->orthographicSize *= 1.35f;  // half as wide: the outer places have to stay in sight
        }
    }
    visualBeatmapController->Initialize(shared.gameTimeController, nullptr);
}

void CatchOnePlayerGameEngine::Fields(engine::FieldList& f) {
    OnePlayerGameEngine::Fields(f);
    FIELDS(f, Optional(wheelActivationController));
}

void CatchOnePlayerGameEngine::Initialize(int playerIndex, const GameplayConfig& gameplayConfig,
                                          const GameEngineManager& shared) {
    OnePlayerGameEngine::Initialize(playerIndex, gameplayConfig, shared);
    if (wheelActivationController)
        wheelActivationController->Initialize(shared.gameTimeController, *beatmapController,
                                              *shared.gameLifeCycleController);
}

void OnePlayerGameEngine::OnGameStart() {
    const PreparedBeatmapPtr beatmap = beatmapController->LoadBeatmap(GetBeatmapInfo());
    if (!beatmap) throw std::runtime_error(engine::Format("player {0} has no chart", playerIndex_ + 1));
    LoadBeatmapToSpawners(*beatmap);
    visualBeatmapController->LoadVisualBeatmap(GetBeatmapInfo());
    visualBeatmapController->StartPlaying();
    gameStatsController->SetScoreComputingContext(totals_);
    lifeController->StartRunningIfNeeded();
    exerciseCalculator->StartRunning();
}

void OnePlayerGameEngine::LoadBeatmapToSpawners(const PreparedBeatmap& beatmap) {
    totals_ = {};
    const bool autoHit = PlayerDataManager::Instance()->debugSettings.autoHitNotes;
    std::vector<NoteItemPtr> loaded;
    for (auto& spawner : spawners) {
        if (!spawner->IsActiveAndEnabled()) continue;
        const auto lane = beatmap.noteListByLaneIndex.find(spawner->laneIndex);
        spawner->SetGlobalAutoHit(autoHit);
        spawner->LoadNotes(lane == beatmap.noteListByLaneIndex.end() ? std::vector<NoteItemPtr>() : lane->second);
        for (auto& note : spawner->Notes()) {
            ++totals_.totalNotes;
            totals_.totalWeight += note->accuracyWeight;
            loaded.push_back(note);
        }
    }
    // Again, since the song must not wait for notes that nobody plays.
    std::ranges::stable_sort(loaded, {}, &NoteItem::startTimestamp);
    MarkLastBatch(loaded);
}

}  // namespace Durazi
