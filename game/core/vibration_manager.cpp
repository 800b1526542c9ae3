#include "game/core/vibration_manager.h"

#include "engine/async/service.h"

namespace Durazi::VibrationManager {

static std::vector<HapticPattern>& Patterns() {
    return engine::Service<std::vector<HapticPattern>>();
}
static void Play(HapticPattern pattern) {
    auto& patterns = Patterns();
    if (patterns.size() >= 100) patterns.erase(patterns.begin());
    patterns.push_back(pattern);
}
const std::vector<HapticPattern>& Journal() {
    return Patterns();
}

void OnButtonClick() {
    Play(HapticPattern::RigidImpact);
}
void OnItemScroll() {
    Play(HapticPattern::RigidImpact);
}
void OnBackButtonClick() {
    Play(HapticPattern::MediumImpact);
}
void OnCloseButtonClick() {
    Play(HapticPattern::MediumImpact);
}
void OnStartButtonClick() {
    Play(HapticPattern::MediumImpact);
}
void OnStopButtonClick() {
    Play(HapticPattern::MediumImpact);
}
void OnConfirmation() {
    Play(HapticPattern::MediumImpact);
}
void OnLockedItemClick() {
    Play(HapticPattern::Failure);
}

}  // namespace Durazi::VibrationManager
