#include "game/devtools/samples/catch_judging.h"

#include "game/devtools/dancer.h"
#include "game/gameplay/game_life_cycle.h"
#include "game/gameplay/game_setup.h"
#include "game/gameplay/modifiers.h"
#include "game/playerdata/audio_mixer_utils.h"
#include "game/playerdata/play_settings.h"
#include "game/playerdata/player_data_manager.h"
#include "game/tracking/detection_manager.h"
#include "game/tracking/global_options.h"

template struct engine::Registered<Durazi::CatchGameJudgementTesting>;

namespace Durazi {

void CatchGameJudgementTesting::Fields(engine::FieldList& f) {
    FIELDS(f, gameplayConfig, noteSkinConfig, gameLifeCycleController, cvDetectionManager, commonMods, modeSpecificMods,
           dancingPlayers);
}

engine::Task<> CatchGameJudgementTesting::Run() {
    co_await noteSkinConfig->PreloadAll();
    gameLifeCycleController->Initialize(gameplayConfig, PlaySettings::Of(*PlayerDataManager::Instance()), 0);
    AudioMixerUtils::SyncAudioMixerWithPlayerDataManager(*PlayerDataManager::Instance());
    co_await engine::Seconds(0.01);
    // They show before the song begins, which applies them again.
    for (auto& mods : {commonMods, modeSpecificMods})
        for (auto& controller : mods->modControllers) controller->ApplyMod();

    cvDetectionManager->StartRunning();
    // Otherwise poses come from a recording, or from a dancer that was asked for.
    if (cvDetectionManager->processExternalDetection && !Lumora::GlobalOptions::Shared().processExternalDetection)
        dancingPlayers->dances = true;
    // The player's character waits for the end of a set-up.
    gameLifeCycleController->gameSetupController->SetupStateChanged.Raise(GameSetupState::None,
                                                                          GameSetupState::PlayingPage);
    co_await gameLifeCycleController->StartPlaying(0.5f);
}

}  // namespace Durazi
