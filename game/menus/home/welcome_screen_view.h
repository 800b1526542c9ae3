// The first page of every start. It stays until the menus behind it are ready.
#pragma once
#include "game/shell/view.h"

namespace engine {
class Button;
}

namespace Durazi {

class BlinkingAnimator;
class HalixLocalizedString;
class LoginView;
class VideoPlayer;

class WelcomeScreenView final : public SimpleCanvasView {
public:
    struct PositionOverride {  // where something begins, wherever designers have left it
        engine::Ref<engine::Node> target;
        float defaultY = 0;
        void Fields(engine::FieldList& f);
    };
    engine::Ref<engine::Button> tapToStartButton;
    engine::Ref<engine::Node> tapToStartContainer;  // the button and its hint,
    engine::Ref<engine::Node> tapToStartBlock;      // and what televisions have in its place
    engine::Ref<HalixLocalizedString> tapToStartText;
    engine::Ref<BlinkingAnimator> tapToStartBlinker, loadingBlinker;  // the second one while the game starts
    engine::Ref<engine::Button> signInButton, continueAsGuestButton;  // on phones, for whoever may have an account
    engine::Asset<LoginView> loginViewTemplate;
    engine::Ref<engine::FeedbackSequence> readyAnimator, toLoadingAnimator, toLoginScreenAnimator;
    std::vector<PositionOverride> positionOverrides;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnDestroy() override;

    // The film behind the page is running already. It lies right below the page from now on, and goes with it. When a
    // cover still hides both, the page needs no time to fade in.
    void Initialize(bool skipEntryAnimation, engine::Ref<engine::Canvas> existingVideoCanvas,
                    engine::Ref<VideoPlayer> existingVideoPlayer);
    void OnReady();
    void ShowLoading();
    void ShowDefault();  // the game hasn't started

    engine::Event<engine::Ref<WelcomeScreenView>> StartButtonClicked;
    engine::Event<> LoginStartButtonClicked;  // after somebody has signed in

    // A preference. From 1 on, the page offers to sign in; whoever has started the game is no longer asked.
    static constexpr const char* showLoginScreenKey = "ShowLoginScreen";

    static constexpr float brevantExitTimeout = 3;  // seconds
    // Leaves the game as this edition does: at once, after a question, or when Back is pressed twice.
    static void QuitGameIfNeeded(const engine::Ref<ViewManager>& viewManager);

    ViewIdentifier Identifier() const override { return ViewIdentifier::WelcomeScreen; }
    ControlConfig Controls() const override { return ControlConfig::None; }
    Responder* KeyResponder() override;
    void SetViewCamera(engine::Ref<engine::Camera> camera) override;
    void SetViewOrder(int order) override;
    engine::Task<> Dismiss(bool animate) override;
    engine::Task<> EnterForeground(ViewIdentifier child, bool animate) override;
    void OnBackButton() override;

private:
    class CustomKeyResponder;

    void HandleTapToStart();
    engine::Task<> HandleSignIn();
    void ShowState(bool isLoading);
    void OfferSignIn(bool isOffered);
    void PlaceVideo();

    engine::Ref<engine::Canvas> videoCanvas_;
    engine::Ref<VideoPlayer> videoPlayer_;
    engine::Ref<CustomKeyResponder> customKeyResponder_;
    bool isTransitioning_ = false;  // on the way to the sign-in
};

}  // namespace Durazi
