#include "game/menus/songs/music_customization_confirm_button.h"

template struct engine::Registered<Durazi::MusicCustomizationConfirmButtonAggregator>;

namespace Durazi {

void MusicCustomizationConfirmButtonAggregator::Fields(engine::FieldList& f) {
    FIELDS(f, targetResponder);
}

void MusicCustomizationConfirmButtonAggregator::OnActivate(const KeyResponder& host, Context* context, bool isFocused,
                                                           bool buttonStatus) {
    lastContext_ = context;
    if (!shouldFocus_.emplace(&host, buttonStatus).second)
        throw std::invalid_argument("'" + host.GetNode().name + "' is active already");
    if (isFocused) currHost_ = &host;
}
void MusicCustomizationConfirmButtonAggregator::OnDeactivate(const KeyResponder& host, Context* context) {
    lastContext_ = context;
    shouldFocus_.erase(&host);
    OnHostLoseFocus(host);
}
void MusicCustomizationConfirmButtonAggregator::OnHostLoseFocus(const KeyResponder& host) {
    if (currHost_ == &host) currHost_ = nullptr;
}
void MusicCustomizationConfirmButtonAggregator::ReportButtonStatus(const KeyResponder& host, bool shouldFocus) {
    shouldFocus_.at(&host) = shouldFocus;
}
bool MusicCustomizationConfirmButtonAggregator::ComputeStatus() const {
    const auto host = shouldFocus_.find(currHost_);
    return host != shouldFocus_.end() && host->second;
}

// After everybody has told what changed in this frame, so that the focus doesn't flicker on its way between hosts.
void MusicCustomizationConfirmButtonAggregator::OnLateUpdate() {
    const bool isWanted = !shouldFocus_.empty(), status = ComputeStatus();
    if (isWanted != activated_) {
        activated_ = isWanted;
        aggregatedButtonStatus_ = isWanted && status;
        isWanted ? void(targetResponder->Activate(lastContext_, status)) : targetResponder->Deactivate(lastContext_);
    } else if (isWanted && status != aggregatedButtonStatus_) {
        aggregatedButtonStatus_ = status;
        status ? void(targetResponder->GainFocus({})) : targetResponder->LoseFocus();
    }
}

}  // namespace Durazi
