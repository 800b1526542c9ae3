// Lets the player choose which mode to learn, with a film of each.
#pragma once
#include "game/content/config/gameplay_config.h"
#include "game/shell/view.h"

namespace engine {
class Button;
class CanvasGroup;
}  // namespace engine

namespace Durazi {

class VideoPlayer;

class TutorialDialogView final : public SimpleCanvasView {
public:
    engine::Ref<engine::Button> catchTutorialButton, slashTutorialButton, closeButton;
    engine::Ref<VideoPlayer> catchVideoPlayer, slashVideoPlayer;
    engine::Ref<engine::CanvasGroup> dialogCanvasGroup;  // invisible while the films load
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void Initialize();

    engine::Event<GameModeType> OnTutorialButton;
    engine::Event<> OnVideoPlayerPrepareCompleted;  // for each film, also for one that can't be read

    ViewIdentifier Identifier() const override { return ViewIdentifier::GameModeIntroDialog; }
    ControlConfig Controls() const override { return ControlConfig::None; }
    engine::Task<> Present(bool animate) override;
    void OnBackButton() override;
};

}  // namespace Durazi
