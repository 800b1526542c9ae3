// The haptic tick of each interface event.
#pragma once
#include <vector>

namespace Durazi {

enum class HapticPattern { RigidImpact, MediumImpact, Failure };

namespace VibrationManager {
void OnButtonClick();
void OnItemScroll();
void OnBackButtonClick();
void OnCloseButtonClick();
void OnStartButtonClick();
void OnStopButtonClick();
void OnConfirmation();
void OnLockedItemClick();

// A desktop has nothing that could tick, and gamepads shall not rumble: the newest patterns are only noted here.
const std::vector<HapticPattern>& Journal();
}  // namespace VibrationManager

}  // namespace Durazi
