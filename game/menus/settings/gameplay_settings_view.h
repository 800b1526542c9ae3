// The settings of the play: a panel for each mode, side by side, of which the chosen mode's is seen.
#pragma once
#include "engine/animation/easing.h"
#include "game/content/config/music_info.h"
#include "game/shell/view.h"

namespace Durazi {

class GameModeSelector;
class GameplaySettingsCalibrationView;
class GameplaySettingsPanelContainer;
class GameplaySettingsPanelContainerKeyResponder;
class SettingsCameraInputView;
class SettingsCharacterView;

class GameplaySettingsView final : public SimpleCanvasView {
public:
    engine::Ref<GameModeSelector> gameModeSelector;
    engine::Ref<engine::Node> panelContainerTransform;  // twice as wide as the page
    engine::Ref<GameplaySettingsPanelContainer> panelContainer;
    engine::Ref<GameplaySettingsPanelContainerKeyResponder> panelContainerKeyResponder;
    engine::Curve defaultAnimationCurve;
    float panelDuration = .4f;  // seconds
    // A row that leads to a page without a template isn't shown.
    engine::Asset<GameplaySettingsCalibrationView> calibrationViewTemplate;
    engine::Asset<SettingsCameraInputView> cameraInputViewTemplate;
    engine::Asset<SettingsCharacterView> characterViewTemplate;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    engine::Event<GameModeType> OnTutorialRequested;

    ViewIdentifier Identifier() const override { return ViewIdentifier::SettingsGameplay; }
    ControlConfig Controls() const override { return ControlConfig::Back | ControlConfig::Reset; }
    bool OnControlButton(TopLevelControlPanel::ButtonKind kind) override;

private:
    void BindPanels();
    void PlacePanels(float middle);  // 0: the lanes are seen, 1: the hand targets
    engine::Task<bool> ConfirmTurningOff(int wanted, std::string key);
};

}  // namespace Durazi
