#include "game/shell/game_coordinator.h"

#include "engine/program/application.h"
#include "engine/program/launch.h"
#include "game/gameplay/game_life_cycle.h"
#include "game/setup/game_setup_controller.h"
#include "game/shell/scene_transition_data_passer.h"

template struct engine::Registered<Durazi::GameCoordinator>;

namespace Durazi {

static engine::LaunchOption song("--song", "NAME", "plays a song at once, for example lanterns-up");
static engine::LaunchOption mode("--mode", "MODE", "with --song: slash (the default) or catch");
static engine::LaunchOption difficulty("--difficulty", "LEVEL", "with --song: easy, normal (the default) or hard");
static engine::LaunchOption players("--players", "N", "with --song: 1 or 2");

// The value of an enumeration by its name, in whatever letters.
template <class E>
static E ValueOf(const engine::LaunchOption& option, E otherwise) {
    if (!option) return otherwise;
    std::string name = option.Text();
    if (!name.empty()) name[0] = char(std::toupper(name[0]));
    for (int value = 0;; ++value) {
        if (engine::EnumName(E(value)).empty()) throw std::runtime_error("there is no '" + option.Text() + "'");
        if (engine::EnumName(E(value)) == name) return E(value);
    }
}

std::optional<GameplayConfig> GameplayConfigAtLaunch() {
    if (!song) return {};
    const auto gameMode = ValueOf(mode, GameModeType::Slash);
    GameplayConfig config;
    config.musicInfo = engine::Content().Load<MusicInfo>("songs/" + song.Text() + "/info");
    config.gameModeInfo = engine::Content().Load<GameModeInfo>(gameMode == GameModeType::Catch ? "config/catch_mode"
                                                                                               : "config/slash_mode");
    config.beatmapInfoId =
        config.musicInfo->BeatmapInfoIdWithFilter(gameMode, ValueOf(difficulty, BeatmapDifficulty::Normal));
    config.beatmapInfoIdP2 = config.beatmapInfoId;
    config.numOfPlayers = players.Number() == 2 ? 2 : 1;
    if (config.beatmapInfoId.empty()) throw std::runtime_error("'" + song.Text() + "' has no such chart");
    return config;
}

void GameCoordinator::Fields(engine::FieldList& f) {
    FIELDS(f, gameLifeCycleController, gameSetupController, noteSkinConfig);
}

void GameCoordinator::OnCreate() {
    gameLifeCycleController->GameEnded.Add(
        *this, [this](const std::shared_ptr<EndGameInfo>& info) { HandleGameEnded(*info); });
    gameSetupController->SetupSucceed.Add(*this, [this] { gameLifeCycleController->StartPlaying(0.5f).Forget(); });
}

engine::Task<> GameCoordinator::Begin() {
    auto& passer = *SceneTransitionDataPasser::Instance();
    if (!passer.gameplayConfig.musicInfo) passer.gameplayConfig = GameplayConfigAtLaunch().value_or(GameplayConfig());
    gameplayConfig_ = passer.gameplayConfig;
    if (!gameplayConfig_.musicInfo) {
        engine::LogWarning("Nobody has chosen a song");
        co_return;
    }
    co_await noteSkinConfig->PreloadAll();
    gameLifeCycleController->Initialize(gameplayConfig_,
                                        passer.previewModeConfig ? passer.previewModeConfig->startTime : 0);
    gameSetupController->StartRunning();
}

void GameCoordinator::HandleGameEnded(const EndGameInfo& info) {
    engine::LogInfo("{0}: {1}", engine::EnumName(info.endGameReason), engine::ToJson(info.ToPlayRecord()));
    if (info.endGameReason == EndGameReason::Retry) {
        SceneTransitionDataPasser::Instance()->lastType = SceneTransitionType::GameRetry;
        GetNode()
            .GetWorld()
            ->Load(engine::Content().Load<engine::Node>(gameplayConfig_.gameModeInfo->gameScene.name))
            .Forget();
    } else if (song) {
        engine::App().Quit();  // until there are menus to go back to
    }
}

}  // namespace Durazi
