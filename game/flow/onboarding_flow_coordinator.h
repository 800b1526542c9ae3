// The first steps of a new player: language, name, picture, character, and the tutorial of the mode that they choose.
#pragma once
#include "game/flow/flow_coordinator.h"
#include "game/ui/widgets/game_buttons.h"

namespace engine {
class Animator;
}

namespace Durazi {

class ModeSelectionV2CameraController;
class ModeSelectionV2CharacterController;
class OnBoardingGameModeIntroductionView;
class OnBoardingGameModeSelectionV2View;
class OnBoardingSettingsCharacterView;
class OnBoardingSettingsLanguageView;
class OnboardingProfileNameEditingView;
class OnboardingProfileProfilePicEditingView;
class SettingsCameraInputView;

class OnBoardingFlowCoordinator final : public AbstractFlowCoordinator {
public:
    engine::Ref<engine::Animator> mainCameraAnimator;
    engine::Ref<ModeSelectionV2CameraController> modeSelectionCameraController;
    engine::Ref<ModeSelectionV2CharacterController> modeSelectionV2CharacterController;
    // In the order in which they come. One that is absent is left out.
    engine::Asset<OnBoardingSettingsLanguageView> settingsLanguageViewTemplate;
    engine::Asset<OnboardingProfileNameEditingView> profileNameEditingView;
    engine::Asset<OnboardingProfileProfilePicEditingView> profileProfilePicEditingView;
    engine::Asset<OnBoardingSettingsCharacterView> settingsCharacterViewTemplate;
    engine::Asset<OnBoardingGameModeSelectionV2View> gameModeSelectionViewV2Template;
    engine::Asset<OnBoardingGameModeIntroductionView> gameModeIntroductionViewTemplate;
    engine::Asset<SettingsCameraInputView> settingsCameraInputViewTemplate;  // on desktops
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    engine::Task<> Present(engine::Ref<Durazi::ViewManager> viewManager, SceneTransitionFunc sceneTransitionFunc,
                           bool restoreStates) override;

private:
    engine::Task<> ShowLanguages();
    engine::Task<> ShowNames();
    engine::Task<> ShowPictures();
    engine::Task<> ShowCharacters();
    engine::Task<> ShowModes();
    engine::Task<> ShowIntroduction(GameModeType gameModeType);
    engine::Task<> ShowCameraInput();
    void StartTutorial();
    void FocusOnMode(bool withCharacter);

    SelectedGameMode selectedGameModeType_{GameModeType::Catch};
    bool followsMode_ = false;  // the camera of the stage
};

}  // namespace Durazi
