// A page with one choice and a button that confirms it. It comes in the settings, and in another form at the first
// start.
#pragma once
#include "game/shell/view.h"
#include "game/ui/navigation/key_responder.h"

namespace engine {
class Button;
}  // namespace engine

namespace Durazi {

class SettingsChoiceView : public SimpleCanvasView {
public:
    engine::Ref<engine::Button> confirmButton;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    engine::Event<> SelectionConfirmed;

    ControlConfig Controls() const override { return ControlConfig::None; }
    Durazi::AudioChannelIndexer AudioChannelIndexer() override { return channelIndexer_; }
    void ViewDidBecomeTopView(bool afterPush) override;
    void ViewDidLoseTopView(bool dismissing) override;
    Responder* KeyResponder() override;

protected:
    virtual bool IsOnboarding() const { return false; }
    virtual bool ShouldPopSelfOnConfirm() const { return true; }

    virtual void SetButtonsInteractable(bool) = 0;
    virtual void HandleDirection(Halix::KeyboardNavigation::Direction) = 0;  // an arrow key chooses at once
    virtual void HandleBackKey() = 0;
    virtual void SaveSelection() = 0;  // and tells the statistics
    void HandleConfirmButton();

private:
    class CustomKeyResponder;
    const Durazi::AudioChannelIndexer channelIndexer_ = std::make_shared<engine::Property<int>>(1);
    engine::Ref<Responder> customKeyResponder_;
};

}  // namespace Durazi
