#include "game/shell/privacy_notice_dialog_view.h"

#include "engine/animation/feedback.h"
#include "engine/ui/button.h"
#include "game/shell/view_manager.h"

template struct engine::Registered<Durazi::BrevantPrivacyNoticeDialogView>;

namespace Durazi {

void BrevantPrivacyNoticeDialogView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, toQrCodeAnimator, detailsButton, confirmButton, descriptionResponder);
}
void BrevantPrivacyNoticeDialogView::OnCreate() {
    SimpleCanvasView::OnCreate();
    detailsButton->clicked.Add(*this, [this] { SetTab(Tab::QrCode); });
    confirmButton->clicked.Add(*this, [this] { PopAndSendResult(true).Forget(); });
}
engine::Task<bool> BrevantPrivacyNoticeDialogView::PresentWithManager(engine::Ref<ViewManager> manager) {
    const auto answer = taskSource_.GetTask();  // outlives the dialog
    co_await manager->PushModalView(*this);
    co_return co_await answer;
}
engine::Task<> BrevantPrivacyNoticeDialogView::PopAndSendResult(bool isConfirmed) {
    if (taskSource_.Set(isConfirmed)) co_await Manager()->RemoveModalView(*this);
}
void BrevantPrivacyNoticeDialogView::SetTab(Tab nextTab) {
    if (nextTab == currentTab_) return;
    if (nextTab == Tab::Description) descriptionResponder->HandleNavigation(NavigationKey::Right);  // to "OK"
    toQrCodeAnimator->Play({.reversed = nextTab == Tab::Description}).Forget();
    currentTab_ = nextTab;
}

// Beside the code every key but the arrows leads back to the description, which has the buttons.
class BrevantPrivacyNoticeDialogView::TabKeyResponder final
    : public KeyboardNavigation::AbstractCustomKeyResponder<BrevantPrivacyNoticeDialogView> {
public:
    NavigationResult HandleNavigation(NavigationKey key) override {
        return IsOnDescription() ? Buttons().HandleNavigation(key) : key;
    }
    void HandleEnter() override { IsOnDescription() ? Buttons().HandleEnter() : host->SetTab(Tab::Description); }
    void HandleBack() override { IsOnDescription() ? host->OnBackButton() : host->SetTab(Tab::Description); }
    void SetEnableHighlighting(bool isEnabled) override {
        KeyResponder::SetEnableHighlighting(isEnabled);
        Buttons().SetEnableHighlighting(isEnabled);
    }
    engine::Node& GainFocus(std::optional<NavigationKey> key) override {
        KeyResponder::GainFocus(key);
        return Buttons().GainFocus(key);
    }
    void LoseFocus() override {
        Buttons().LoseFocus();
        KeyResponder::LoseFocus();
    }
    bool Activate(IKeyboardNavigationContext* context, bool isFocused) override {
        return KeyResponder::Activate(context, isFocused) && Buttons().Activate(context, isFocused);
    }
    void Deactivate(IKeyboardNavigationContext* context) override {
        Buttons().Deactivate(context);
        KeyResponder::Deactivate(context);
    }

private:
    bool IsOnDescription() const { return host->currentTab_ == Tab::Description; }
    Responder& Buttons() const { return *host->descriptionResponder; }
};
View::Responder* BrevantPrivacyNoticeDialogView::KeyResponder() {
    if (!customKeyResponder_) customKeyResponder_ = TabKeyResponder::Create<TabKeyResponder>(*this);
    return &*customKeyResponder_;
}

}  // namespace Durazi
