// Asks players on a television for their consent before the first start.
#pragma once
#include "game/shell/view.h"

namespace engine {
class Button;
}

namespace Durazi {

class BrevantPrivacyNoticeDialogView final : public SimpleCanvasView {
public:
    enum class Tab { Description, QrCode };

    engine::Ref<engine::FeedbackSequence> toQrCodeAnimator;  // backwards: to the description
    engine::Ref<engine::Button> detailsButton, confirmButton;
    engine::Ref<Responder> descriptionResponder;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    engine::Task<bool> PresentWithManager(engine::Ref<ViewManager> manager);  // true: confirmed
    void SetTab(Tab nextTab);

    ViewIdentifier Identifier() const override { return ViewIdentifier::Dialog; }
    ControlConfig Controls() const override { return ControlConfig::None; }
    Responder* KeyResponder() override;
    void OnBackButton() override { PopAndSendResult(false).Forget(); }

private:
    class TabKeyResponder;
    engine::Task<> PopAndSendResult(bool isConfirmed);

    Tab currentTab_ = Tab::Description;
    engine::TaskSource<bool> taskSource_;
    engine::Ref<Responder> customKeyResponder_;
};

}  // namespace Durazi
