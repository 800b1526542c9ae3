// The first page of every start. It stays until the menus behind it are ready.
#pragma once
#include "game/shell/view.h"

namespace engine {
class Button;
}

namespace Durazi {

class VideoPlayer;

class WelcomeScreenView final : public SimpleCanvasView {
public:
    engine::Ref<engine::Button> tapToStartButton;
    engine::Ref<engine::Node> hint, loadingHint;  // the second one while the game starts
    engine::Ref<engine::FeedbackSequence> readyAnimator;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnDestroy() override;

    // The film behind the page is running already. It lies right below the page from now on, and goes with it.
    void Initialize(bool skipEntryAnimation, engine::Ref<engine::Canvas> videoCanvas,
                    engine::Ref<VideoPlayer> videoPlayer);
    void OnReady();
    void ShowLoading() { ShowState(true); }
    void ShowDefault() { ShowState(false); }

    engine::Event<engine::Ref<WelcomeScreenView>> StartButtonClicked;
    engine::Event<> LoginStartButtonClicked;  // after somebody has signed in

    ViewIdentifier Identifier() const override { return ViewIdentifier::WelcomeScreen; }
    ControlConfig Controls() const override { return ControlConfig::None; }
    void SetViewCamera(engine::Ref<engine::Camera> camera) override;
    void SetViewOrder(int order) override;
    engine::Task<> Present(bool animate) override;
    engine::Task<> Dismiss(bool animate) override;
    void OnBackButton() override;

private:
    void ShowState(bool isLoading);
    void PlaceVideo();

    bool skipEntryAnimation_ = false;
    engine::Ref<engine::Canvas> videoCanvas_;
    engine::Ref<VideoPlayer> videoPlayer_;
};

}  // namespace Durazi
