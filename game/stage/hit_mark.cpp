#include "game/stage/hit_mark.h"

template struct engine::Registered<Durazi::HitMark>;

namespace Durazi {

void HitMark::ShowBefore(float seconds) {
    animator->ShowAt(animator->states.at(0).trigger, 1 - std::min(seconds / ClosingTime(), 1.f));
}
void HitMark::ShowAfter(float seconds) {
    const auto& fading = animator->states.at(1);
    animator->ShowAt(fading.trigger, std::min(seconds / fading.clip->Length(), 1.f));
}

}  // namespace Durazi
