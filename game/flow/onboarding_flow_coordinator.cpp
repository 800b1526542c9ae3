#include "game/flow/onboarding_flow_coordinator.h"

#include "engine/animation/animator.h"
#include "game/content/config/game_configs_manager.h"
#include "game/menus/home/mode_selection_stage.h"
#include "game/menus/home/mode_selection_views.h"
#include "game/menus/profile/profile_editing_views.h"
#include "game/menus/settings/settings_camera_input_view.h"
#include "game/menus/settings/settings_language_view.h"
#include "game/menus/skins/settings_character_view.h"
#include "game/playerdata/analytics_events.h"
#include "game/playerdata/player_data_manager.h"
#include "game/playerdata/records/player_preference.h"

template struct engine::Registered<Durazi::OnBoardingFlowCoordinator>;

namespace Durazi {

static constexpr float cameraMoves = 0.5f;  // seconds

void OnBoardingFlowCoordinator::Fields(engine::FieldList& f) {
    AbstractFlowCoordinator::Fields(f);
    FIELDS(f, mainCameraAnimator, modeSelectionCameraController, modeSelectionV2CharacterController,
           Optional(settingsLanguageViewTemplate), Optional(profileNameEditingView),
           Optional(profileProfilePicEditingView), Optional(settingsCharacterViewTemplate),
           gameModeSelectionViewV2Template, gameModeIntroductionViewTemplate,
           Optional(settingsCameraInputViewTemplate));
}

void OnBoardingFlowCoordinator::OnCreate() {
    ForEach(*this, selectedGameModeType_.Values(), [this](GameModeType mode) {
        PlayerDataManager::Instance()->ScopedPlayerPreferenceModification(
            [mode](PlayerPreference& preference) { preference.appState.lastSelectedGameModeType = mode; });
        if (!followsMode_) return;
        FocusOnMode(true);
        AnalyticsManagerOnboarding::TrackOnboardingFocusOnGameMode(mode);
    }).Forget();
}

engine::Task<> OnBoardingFlowCoordinator::Present(engine::Ref<Durazi::ViewManager> viewManager,
                                                  SceneTransitionFunc sceneTransitionFunc, bool restoreStates) {
    co_await AbstractFlowCoordinator::Present(viewManager, std::move(sceneTransitionFunc), restoreStates);
    co_await ShowLanguages();
}

// ---- who plays

engine::Task<> OnBoardingFlowCoordinator::ShowLanguages() {
    if (!settingsLanguageViewTemplate) co_return co_await ShowNames();
    const auto view = NewView(settingsLanguageViewTemplate);
    if (!view) co_return;
    view->SelectionConfirmed.Add(*this, [this] { ShowNames().Forget(); });
    co_await ViewManager()->PushView(view);
}
engine::Task<> OnBoardingFlowCoordinator::ShowNames() {
    if (!profileNameEditingView) co_return co_await ShowPictures();
    const auto view = NewView(profileNameEditingView);
    if (!view) co_return;
    view->Initialize("");
    view->NameConfirmed.Add(*this, [this](const std::string& name) {
        PlayerDataManager::Instance()->SetProfilePlayerName(name);
        ShowPictures().Forget();
    });
    co_await ViewManager()->PushView(view);
}
engine::Task<> OnBoardingFlowCoordinator::ShowPictures() {
    if (!profileProfilePicEditingView) co_return co_await ShowCharacters();
    const auto view = NewView(profileProfilePicEditingView);
    if (!view) co_return;
    view->Initialize(PlayerDataManager::Instance()->profilePicId.Get());
    view->ProfilePicConfirmed.Add(*this, [this](const auto& picture) {
        PlayerDataManager::Instance()->SetProfilePicId(picture.itemId);
        ShowCharacters().Forget();
    });
    co_await ViewManager()->PushView(view);
}
engine::Task<> OnBoardingFlowCoordinator::ShowCharacters() {
    if (!settingsCharacterViewTemplate) co_return co_await ShowModes();
    const auto view = NewView(settingsCharacterViewTemplate);
    if (!view) co_return;
    view->Initialize();
    view->SelectionConfirmed.Add(*this, [this] { ShowModes().Forget(); });
    co_await ViewManager()->PushView(view);
}

// ---- what they play

void OnBoardingFlowCoordinator::FocusOnMode(bool withCharacter) {
    auto& camera = *modeSelectionCameraController;
    if (selectedGameModeType_.Get() == GameModeType::Catch)
        withCharacter ? camera.ToFocus1State(cameraMoves) : camera.ToFocus1NoCharacterState(cameraMoves);
    else
        withCharacter ? camera.ToFocus2State(cameraMoves) : camera.ToFocus2NoCharacterState(cameraMoves);
}

engine::Task<> OnBoardingFlowCoordinator::ShowModes() {
    modeSelectionV2CharacterController->SetAvatar(PlayerDataManager::Instance()->avatarType.Get());
    mainCameraAnimator->SetTrigger("empty");
    modeSelectionCameraController->ToSplitScreenState(cameraMoves);
    const auto view = NewView(gameModeSelectionViewV2Template);
    if (!view) co_return;
    view->CatchModeSelected.Add(*this, [this] { ShowIntroduction(GameModeType::Catch).Forget(); });
    view->SlashModeSelected.Add(*this, [this] { ShowIntroduction(GameModeType::Slash).Forget(); });
    view->BackButtonClicked.Add(*this, [this] {
        mainCameraAnimator->SetTrigger("starBackground");
        modeSelectionCameraController->ToVoidState(0.2f);  // as quickly as the page leaves
    });
    co_await ViewManager()->PushView(view);
}

engine::Task<> OnBoardingFlowCoordinator::ShowIntroduction(GameModeType gameModeType) {
    followsMode_ = true;
    selectedGameModeType_.Set(gameModeType);
    const bool asksForCamera = PlayerDataManager::UseMacOrPcBehaviour() && settingsCameraInputViewTemplate;
    const auto view = NewView(gameModeIntroductionViewTemplate);
    if (!view) co_return;
    view->Initialize(selectedGameModeType_, !asksForCamera);
    view->PlayButtonClicked.Add(*this, [this, asksForCamera] {
        if (!asksForCamera) return StartTutorial();
        FocusOnMode(false);
        ShowCameraInput().Forget();
    });
    view->BackButtonClicked.Add(*this, [this] {
        followsMode_ = false;
        modeSelectionCameraController->ToSplitScreenState(cameraMoves);
    });
    co_await ViewManager()->PushView(view);
}
engine::Task<> OnBoardingFlowCoordinator::ShowCameraInput() {
    const auto view = NewView(settingsCameraInputViewTemplate);
    if (!view) co_return;
    view->Initialize(true);
    view->StartButtonClicked.Add(*this, [this] { StartTutorial(); });
    view->BackButtonClicked.Add(*this, [this] {
        mainCameraAnimator->SetTrigger("empty");
        FocusOnMode(true);
    });
    co_await ViewManager()->PushView(view);
}

void OnBoardingFlowCoordinator::StartTutorial() {
    AnalyticsManagerOnboarding::TrackOnboardingStartTutorial(selectedGameModeType_.Get());
    HandleTutorialRequested(selectedGameModeType_.Get());
}

}  // namespace Durazi
