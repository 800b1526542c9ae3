#include "game/flow/flow_coordinator.h"

#include "engine/base/log.h"
#include "game/content/config/game_configs_manager.h"
#include "game/core/localization.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"
#include "game/gameplay/game_performance.h"
#include "game/menus/settings/settings_view.h"
#include "game/playerdata/player_data_manager.h"
#include "game/playerdata/records/player_preference.h"
#include "game/shell/scene_transition_data_passer.h"

namespace Durazi {

void AbstractFlowCoordinator::Fields(engine::FieldList& f) {
    FIELDS(f, Optional(settingsViewTemplate));
}

engine::Task<> AbstractFlowCoordinator::Present(engine::Ref<Durazi::ViewManager> viewManager,
                                                SceneTransitionFunc sceneTransitionFunc, bool) {
    viewManager_ = std::move(viewManager);
    sceneTransitionFunc_ = std::move(sceneTransitionFunc);
    viewManager_->OnSettingsButton.Add(*this, [this] { HandleSettingsButton(); });
    if (!settingsViewTemplate) HideInBar(ControlConfig::Settings);
    co_return;
}

void AbstractFlowCoordinator::HideInBar(ControlConfig control) const {
    std::erase(viewManager_->controlPanel->supportedControls, control);
}

bool AbstractFlowCoordinator::CanOpen(bool exists, std::string_view page) const {
    const bool isBusy = viewManager_->IsInTransition();
    if (exists && !isBusy) return true;
    engine::LogInfo("{0} isn't opened: {1}", page, exists ? "another page is on its way" : "this flow has none");
    return false;
}

void AbstractFlowCoordinator::HandleSettingsButton() {
    VibrationManager::OnButtonClick();
    SfxManager::Instance()->PlayGeneralSwitch();
    const auto view = NewView(settingsViewTemplate);
    if (!view) return;
    view->OnTutorialRequested.Add(*this, [this](GameModeType mode) { HandleTutorialRequested(mode); });
    viewManager_->PushView(view).Forget();
}

// ---- into a song

GameplayConfig AbstractFlowCoordinator::CreateGameplayConfigForDirectFreePlay(
    const engine::Asset<MusicInfo>& musicInfo, const engine::Asset<GameModeInfo>& gameModeInfo) {
    GameplayConfig config;
    config.musicInfo = musicInfo;
    config.gameModeInfo = gameModeInfo;
    config.beatmapInfoId = musicInfo->NearestBeatmapInfoId(
        gameModeInfo->type, PlayerDataManager::Instance()->appViewState.selectedDifficulty.Get());
    config.beatmapInfoIdP2 = config.beatmapInfoId;
    return config;
}

static void HandOver(const GameplayConfig& config) {
    auto& passer = *SceneTransitionDataPasser::Instance();
    passer.gameplayConfig = config;
    PoseDetectionUtils::ConfigTovikForGameplay(config, PlayerDataManager::Instance()->debugSettings);
    passer.lastType = SceneTransitionType::MainToGame;
}
void AbstractFlowCoordinator::EnterGame(const GameplayConfig& config) {
    HandOver(config);
    viewManager_->MuteCurrentBgm();
    sceneTransitionFunc_(config.gameModeInfo->gameScene);
}

engine::Task<> AbstractFlowCoordinator::ShowSongLockedDialog() {
    (void)co_await viewManager_->ShowOkOrCancelLoadingDialog(
        {.title = TableNameMethods::GetLocalizedString("dialog_journey_song_locked_title"),
         .description = TableNameMethods::GetLocalizedString("dialog_journey_song_locked_description"),
         .proceedButtonText = ""});
}

// ---- tutorials

void AbstractFlowCoordinator::HandleTutorialRequested(GameModeType gameModeType) {
    const auto gameModeInfo = GameConfigsManager::Instance()->GetGameModeInfo(gameModeType);
    PrepareForTutorial(gameModeInfo);
    sceneTransitionFunc_(gameModeInfo->gameScene);
}

void AbstractFlowCoordinator::PrepareForTutorial(const engine::Asset<GameModeInfo>& gameModeInfo) {
    auto& player = *PlayerDataManager::Instance();
    const GameModeType mode = gameModeInfo->type;
    player.PlayerPreference().appState.MarkIntroDialogSeen(mode);
    player.appViewState.selectedGameMode.Set(mode);
    player.SavePlayerPreference();

    GameplayConfig config;
    config.musicInfo = GameConfigsManager::Instance()->musicMenuData.GetTutorial();
    config.beatmapInfoId = config.musicInfo->BeatmapInfoIdWithFilter(mode, BeatmapDifficulty::Easy);
    config.gameModeInfo = gameModeInfo;
    HandOver(config);
}

}  // namespace Durazi
