// The settings, and the pages on which new players choose some of them.
#pragma once
#include "game/playerdata/player_data_manager.h"
#include "game/shell/view.h"

namespace Durazi {

class GameplaySettingsPanelContainer final : public engine::Component {
public:
    // What a page tries out before it is saved.
    class PlayerPreferenceViewModel {
    public:
        explicit PlayerPreferenceViewModel(PlayerDataManager& playerDataManager);
        void SaveTo(PlayerPreference& preference) const;  // in memory

        // How late the sound is heard through each output, in seconds.
        std::map<OutputDeviceType, double> lanePlaybackDelays;
    };
};

class GameplaySettingsView final : public SimpleCanvasView {
public:
    engine::Event<GameModeType> OnTutorialRequested;

    ViewIdentifier Identifier() const override { return ViewIdentifier::SettingsGameplay; }
    ControlConfig Controls() const override { return ControlConfig::Back | ControlConfig::Reset; }
};

class GameplaySettingsCalibrationView final : public SimpleCanvasView {
public:
    using ViewModel = GameplaySettingsPanelContainer::PlayerPreferenceViewModel;
    void Initialize(std::shared_ptr<ViewModel> viewModel) { viewModel_ = std::move(viewModel); }

    engine::Event<> ConfirmButtonClicked;  // the view leaves after it

    ViewIdentifier Identifier() const override { return ViewIdentifier::SettingsCalibration; }
    ControlConfig Controls() const override { return ControlConfig::Back; }

private:
    std::shared_ptr<ViewModel> viewModel_;
};

class SettingsCameraInputView final : public SimpleCanvasView {
public:
    void Initialize(bool) {}  // with a button that starts the play
    engine::Event<> StartButtonClicked, BackButtonClicked;

    ViewIdentifier Identifier() const override { return ViewIdentifier::SettingsCameraInput; }
    ControlConfig Controls() const override { return ControlConfig::Back; }
};

class SkinsSettingsView final : public SimpleCanvasView {
public:
    ViewIdentifier Identifier() const override { return ViewIdentifier::SkinSelection; }
    ControlConfig Controls() const override { return ControlConfig::Back; }
};

// Saves what was chosen, and stays: the flow goes on from there.
class OnBoardingSettingsCharacterView final : public SimpleCanvasView {
public:
    void Initialize() {}
    engine::Event<> SelectionConfirmed;

    ViewIdentifier Identifier() const override { return ViewIdentifier::OnBoardingSettingsCharacterSelection; }
    ControlConfig Controls() const override { return ControlConfig::Back; }
};

}  // namespace Durazi
