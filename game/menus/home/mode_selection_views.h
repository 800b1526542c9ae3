// The first steps of new players and the short way of televisions: which mode, how many players.
#pragma once
#include "engine/animation/easing.h"
#include "game/shell/view_manager.h"
#include "game/ui/navigation/group_key_responder.h"
#include "game/ui/widgets/game_buttons.h"

namespace engine {
class CanvasGroup;
}

namespace Durazi {

class DemoFlowGameModeSelectionView final : public SimpleCanvasView {
public:
    engine::Ref<engine::Button> catchModeButton, slashModeButton, exitButton;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    engine::Event<> EnteringForeground, CatchModeSelected, SlashModeSelected;

    ViewIdentifier Identifier() const override { return ViewIdentifier::GameModeSelection; }
    ControlConfig Controls() const override { return ControlConfig::None; }
    engine::Task<> EnterForeground(ViewIdentifier child, bool animate) override;
};

class NumPlayerSelectionView final : public SimpleCanvasView {
public:
    engine::Ref<engine::Button> button1P, button2P;
    engine::Ref<Halix::KeyboardNavigation::AbstractGroupKeyResponder> groupKeyResponder;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    class ViewState final : public AbstractViewState {
        Durazi::ViewIdentifier ViewIdentifier() const override { return Durazi::ViewIdentifier::NumPlayerSelection; }
    };
    std::shared_ptr<ViewState> Initialize(AbstractViewState& parentViewState);

    engine::Event<bool> NumPlayerSelected;  // true: two
    engine::Event<> EnteringForeground, EnteringBackground;

    ViewIdentifier Identifier() const override { return ViewIdentifier::NumPlayerSelection; }
    ControlConfig Controls() const override { return ControlConfig::Back | ControlConfig::Settings; }
    engine::Task<> EnterBackground(ViewIdentifier child, bool animate) override;
    engine::Task<> EnterForeground(ViewIdentifier child, bool animate) override;
    void ViewDidBecomeTopView(bool afterPush) override;

private:
    std::shared_ptr<ViewState> viewState_;
};

// Left and Right choose at once.
class OnBoardingGameModeSelectionV2View final : public SimpleCanvasView {
public:
    engine::Ref<engine::Button> catchModeButton, slashModeButton;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    engine::Event<> CatchModeSelected, SlashModeSelected;
    engine::Event<> BackButtonClicked;  // the view is leaving already

    ViewIdentifier Identifier() const override { return ViewIdentifier::OnBoardingGameModeSelection; }
    ControlConfig Controls() const override { return ControlConfig::Back; }
    void OnBackButton() override;
    Responder* KeyResponder() override;

private:
    class CustomKeyResponder;
    engine::Ref<Responder> customKeyResponder_;
};

// A page for each mode, of which one is seen. Left and Right turn them, Enter plays.
class OnBoardingGameModeIntroductionView final : public SimpleCanvasView {
public:
    engine::Ref<GameModeSelector> gameModeSelector;
    engine::Ref<engine::Button> catchShiftButton, slashShiftButton;  // from that mode's page to the other
    engine::Ref<engine::CanvasGroup> catchPanel, slashPanel;
    engine::Ref<engine::Button> catchPlayButton, slashPlayButton;
    engine::Curve animationCurve;  // of the way from one page to the other
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    // With the sound of a play, the menus' music ends as well.
    void Initialize(SelectedGameMode& aSelectedGameModeType, bool aShouldUsePlayGameSfx);

    engine::Event<> PlayButtonClicked;
    engine::Event<> BackButtonClicked;  // the view is about to leave

    ViewIdentifier Identifier() const override { return ViewIdentifier::OnBoardingGameModeIntroduction; }
    ControlConfig Controls() const override { return ControlConfig::Back; }
    engine::Task<> EnterBackground(ViewIdentifier child, bool animate) override;
    engine::Task<> EnterForeground(ViewIdentifier child, bool animate) override;
    void OnBackButton() override;
    Responder* KeyResponder() override;

private:
    class CustomKeyResponder;
    void HandlePlayButton();

    SelectedGameMode* selectedGameModeType_ = nullptr;
    bool shouldUsePlayGameSfx_ = false;
    engine::Ref<Responder> customKeyResponder_;
};

}  // namespace Durazi
