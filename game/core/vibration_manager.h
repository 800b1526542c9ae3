// The haptic tick of each interface event.
#pragma once
#include <vector>

namespace Durazi {

enum class HapticPattern { RigidImpact, MediumImpact, Failure };

struct VibrationManager {
    static void OnButtonClick() { Play(HapticPattern::RigidImpact); }
    static void OnItemScroll() { Play(HapticPattern::RigidImpact); }
    static void OnBackButtonClick() { Play(HapticPattern::MediumImpact); }
    static void OnCloseButtonClick() { Play(HapticPattern::MediumImpact); }
    static void OnStartButtonClick() { Play(HapticPattern::MediumImpact); }
    static void OnStopButtonClick() { Play(HapticPattern::MediumImpact); }
    static void OnConfirmation() { Play(HapticPattern::MediumImpact); }
    static void OnLockedItemClick() { Play(HapticPattern::Failure); }

    // A desktop has nothing that could tick, and gamepads shall not rumble: the newest patterns are only noted here.
    static const std::vector<HapticPattern>& Journal();

private:
    static void Play(HapticPattern pattern);
};

}  // namespace Durazi
