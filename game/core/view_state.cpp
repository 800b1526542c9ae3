#include "game/core/view_state.h"

#include <algorithm>

namespace Durazi {

void AbstractViewState::Dispose() {
    for (AbstractViewState* state = this; state; state = state->nextViewState_.get()) state->tokenSource_.Set();
}

void AbstractViewState::SetNextViewState(std::shared_ptr<AbstractViewState> next) {
    if (nextViewState_) nextViewState_->Dispose();
    nextViewState_ = std::move(next);
}

bool AbstractViewState::HasValidNextViewStateOrClear(Durazi::ViewIdentifier identifier) {
    return HasValidNextViewStateOrClear(std::initializer_list{identifier}) != Durazi::ViewIdentifier::Invalid;
}
Durazi::ViewIdentifier AbstractViewState::HasValidNextViewStateOrClear(
    std::initializer_list<Durazi::ViewIdentifier> identifiers) {
    if (!nextViewState_) return Durazi::ViewIdentifier::Invalid;
    const auto found = std::ranges::find(identifiers, nextViewState_->ViewIdentifier());
    if (found != identifiers.end()) return *found;
    SetNextViewState(nullptr);
    return Durazi::ViewIdentifier::Invalid;
}

}  // namespace Durazi
