// The two panels of the gameplay settings, one for each mode: what both modes share, what the mode has of its own, and
// a moving picture of it. Both panels change the same copy of the preferences, which is saved when the page closes.
#pragma once
#include "game/menus/settings/gameplay_settings_model.h"
#include "game/ui/navigation/key_responder.h"

namespace engine {
class Button;
class RawImage;
class ScrollArea;
}  // namespace engine

namespace Durazi {

class CatchGameplayPreviewer;
class GameplayPreviewer;
class GameplaySettingsButtonRow;
class GameplaySettingsLocalizedChoicesRow;
class GameplaySettingsNumericRow;
class GameplaySettingsResolutionRow;
class SlashGameplayPreviewer;

class GameplaySettingsCommonPanel final : public engine::Component {
public:
    static constexpr float scrollHintThreshold = .05f, scrollStep = .15f;  // of the whole way
    static constexpr float scrollDuration = .3f;                           // seconds
    using ButtonRow = engine::Ref<GameplaySettingsButtonRow>;
    using ChoicesRow = engine::Ref<GameplaySettingsLocalizedChoicesRow>;
    using Nodes = std::vector<engine::Ref<engine::Node>>;

    engine::Ref<engine::ScrollArea> controlsScrollRect;
    engine::Ref<engine::Button> scrollDownIndicator;
    ButtonRow tutorialRow, calibrateRow, cameraInputRow, characterRow;
    engine::Ref<GameplaySettingsNumericRow> masterVolumeRow, musicVolumeRow, sfxVolumeRow;
    engine::Ref<GameplaySettingsResolutionRow> resolutionRow;
    ChoicesRow displayModeRow, deviceCapabilityRow, graphicsQualitySettingsRow, visualEffectsSettingsRow,
        enablePostProcessingRow, enableCameraShakeRow, cameraPreviewVisibilityRow, enableTiltCheckRow,
        enableInGameWarningRow, songProgressRow;
    // What some editions don't offer.
    Nodes objectsToDisableForTV, objectsToDisableForBrevantTV, objectsToDisableForNonStandalone,
        objectsToDisableForStandalone, objectsToDisableForNewSkinSystem, objectsToDisableForOldSkinSystem;
    engine::Ref<engine::Node> previewerGroup, previewerMaskTransform;
    engine::Ref<engine::RawImage> previewerFrame;
    engine::Ref<engine::Node> cameraInputSection;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;

    void Bind(PlayerPreferenceViewModel& viewModel);
    void SetPreviewer(GameplayPreviewer& previewer);  // destroyed with this panel
    void ShowPreviewer(bool isShown);                 // one that nobody sees need not be drawn

private:
    void ScrollDown();
    engine::Ref<GameplayPreviewer> activePreviewer_;
};

class GameplaySettingsModeSpecificPanel : public engine::Component {
public:
    engine::Ref<GameplaySettingsCommonPanel> commonPanel;
    GameplaySettingsCommonPanel::Nodes objectsToDisableForNewSkinSystem, objectsToDisableForOldSkinSystem;
    engine::Ref<GameplaySettingsNumericRow> noteSpeedRow;
    engine::Ref<GameplaySettingsLocalizedChoicesRow> stickFigureRow;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    virtual void Bind(PlayerPreferenceViewModel& viewModel);
};

class GameplaySettingsCatchPanel final : public GameplaySettingsModeSpecificPanel {
public:
    engine::Ref<GameplaySettingsNumericRow> noteSizeRow, catchBackgroundBrightnessRow;
    engine::Asset<CatchGameplayPreviewer> previewerTemplate;
    void Fields(engine::FieldList&) override;
    void Bind(PlayerPreferenceViewModel& viewModel) override;
};

class GameplaySettingsSlashPanel final : public GameplaySettingsModeSpecificPanel {
public:
    engine::Ref<GameplaySettingsNumericRow> noteDistanceRow, slashBackgroundBrightnessRow;
    engine::Asset<SlashGameplayPreviewer> previewerTemplate;
    void Fields(engine::FieldList&) override;
    void Bind(PlayerPreferenceViewModel& viewModel) override;
};

// Owns the copy that the panels change, and saves it when it goes.
class GameplaySettingsPanelContainer final : public engine::Component {
public:
    using PlayerPreferenceViewModel = Durazi::PlayerPreferenceViewModel;
    using ViewModel = std::shared_ptr<PlayerPreferenceViewModel>;
    using ConfirmationRequest = std::function<engine::Task<bool>(int wanted)>;

    engine::Ref<GameplaySettingsCatchPanel> catchPanel;
    engine::Ref<GameplaySettingsSlashPanel> slashPanel;
    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void OnDestroy() override;

    void Reset(GameModeType type) { viewModel_->Reset(type); }

    engine::Event<GameModeType> OnTutorialRequested;
    engine::Event<ViewModel> OnCalibrationRequested, OnCharacterSelectionRequested, OnCameraInputRequested;
    // Set before the start, by whoever can ask the player.
    ConfirmationRequest enableTiltCheckRowConfirmationRequest, enableInGameWarningConfirmationRequest;

private:
    void Connect(GameModeType type, GameplaySettingsModeSpecificPanel& panel);
    void Save();
    ViewModel viewModel_;
};

// Gives the keys to the panel of the chosen mode.
class GameplaySettingsPanelContainerKeyResponder final : public Halix::KeyboardNavigation::CompositeKeyResponder {
    using Key = Halix::KeyboardNavigation::NavigationKey;

public:
    engine::Ref<KeyResponder> catchModePanelKeyResponder, slashModePanelKeyResponder;
    void Fields(engine::FieldList&) override;

    void Initialize(engine::Property<GameModeType>& selectedGameMode);
    bool Activate(Halix::KeyboardNavigation::IKeyboardNavigationContext* context, bool isFocused) override;

private:
    Responders Children() const override { return {catchModePanelKeyResponder, slashModePanelKeyResponder}; }
    engine::Ref<KeyResponder> FocusedChild() const override { return PanelOf(gameMode_); }
    engine::Ref<KeyResponder> PanelOf(GameModeType gameModeType) const;
    void Follow(GameModeType gameModeType);

    GameModeType gameMode_ = GameModeType::Slash;
};

}  // namespace Durazi
