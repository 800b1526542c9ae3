// Pages of the settings, and those on which new players choose some of them.
#pragma once
#include "game/shell/view.h"

namespace Durazi {

class SettingsCameraInputView final : public SimpleCanvasView {
public:
    void Initialize(bool) {}  // with a button that starts the play
    engine::Event<> StartButtonClicked, BackButtonClicked;

    ViewIdentifier Identifier() const override { return ViewIdentifier::SettingsCameraInput; }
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
