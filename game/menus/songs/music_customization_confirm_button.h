// One confirm button for several parts of a page: it looks as if it had the focus whenever the part with the focus says
// so, and Enter there can press it.
#pragma once
#include "game/ui/navigation/key_responder.h"

namespace Durazi {

class MusicCustomizationConfirmButtonAggregator final : public engine::Component {
    using KeyResponder = Halix::KeyboardNavigation::KeyResponder;
    using Context = Halix::KeyboardNavigation::IKeyboardNavigationContext;

public:
    engine::Ref<KeyResponder> targetResponder;  // the button's
    void Fields(engine::FieldList&) override;
    void OnStart() override { aggregatedButtonStatus_ = ComputeStatus(); }
    void OnLateUpdate() override;

    bool EnableHighlighting() const { return targetResponder->EnableHighlighting(); }
    void SetEnableHighlighting(bool value) { targetResponder->SetEnableHighlighting(value); }
    void Trigger() { targetResponder->HandleEnter(); }

    // What its hosts tell. Only one that is active may report.
    void OnActivate(const KeyResponder& host, Context* context, bool isFocused, bool buttonStatus);
    void OnDeactivate(const KeyResponder& host, Context* context);
    void OnHostGainFocus(const KeyResponder& host) { currHost_ = &host; }
    void OnHostLoseFocus(const KeyResponder& host);
    void ReportButtonStatus(const KeyResponder& host, bool shouldFocus);

private:
    bool ComputeStatus() const;

    const KeyResponder* currHost_ = nullptr;           // the one with the focus; only compared
    std::map<const KeyResponder*, bool> shouldFocus_;  // by active host
    Context* lastContext_ = nullptr;
    bool activated_ = false, aggregatedButtonStatus_ = false;
};

}  // namespace Durazi
