// How to find a good place to play: a strip of hints to scroll through.
#pragma once
#include "game/shell/view.h"

namespace engine {
class Button;
class ScrollArea;
}  // namespace engine

namespace Durazi {

class SettingsSetupTipsView final : public SimpleCanvasView {
public:
    engine::Ref<engine::ScrollArea> scrollRect;
    engine::Ref<engine::Button> hintArrow;  // there is more to the right
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;

    void ScrollRight() { ScrollBy(scrollStep); }
    void ScrollLeft() { ScrollBy(-scrollStep); }

    ViewIdentifier Identifier() const override { return ViewIdentifier::SettingsSetupTips; }
    ControlConfig Controls() const override { return ControlConfig::Back; }
    Responder* KeyResponder() override;

private:
    static constexpr float scrollStep = .3f;      // of the whole way
    static constexpr float scrollDuration = .3f;  // seconds
    class CustomKeyResponder;
    void ScrollBy(float step);

    engine::Ref<Responder> customKeyResponder_;
};

}  // namespace Durazi
