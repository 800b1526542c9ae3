#include "game/core/vibration_manager.h"

#include "engine/async/service.h"

namespace Durazi {

static std::vector<HapticPattern>& Patterns() {
    return engine::Service<std::vector<HapticPattern>>();
}
void VibrationManager::Play(HapticPattern pattern) {
    auto& patterns = Patterns();
    if (patterns.size() >= 100) patterns.erase(patterns.begin());
    patterns.push_back(pattern);
}
const std::vector<HapticPattern>& VibrationManager::Journal() {
    return Patterns();
}

}  // namespace Durazi
