#include "game/devtools/diagnostics/key_sequence_toggle.h"

#include "engine/async/frame_loop.h"
#include "engine/input/touch.h"

namespace RuntimeStatus {

bool InputTouchCondition::OnUpdateDetectCondition() {
    if (touchCount <= 0 || engine::TouchCount() < touchCount) {
        touchElapsed_ = 0;
        return false;
    }
    touchElapsed_ += float(engine::Frames().UnscaledDelta());
    if (touchElapsed_ <= duration) return false;
    touchElapsed_ = 0;
    return true;
}

bool KeySequenceToggle::OnUpdateCheck() {
    bool isAny = Lumora::IsAnyCompleted(keySequences);
    for (InputTouchCondition& condition : touchConditions) isAny |= condition.OnUpdateDetectCondition();
    return isAny;
}

}  // namespace RuntimeStatus
