/*
 * Keeps a sliding window of the latest key presses, no longer than the wanted sequence, and
 * compares the two in frames in which something went down. A press that doesn't belong there is
 * stored without a key and so breaks the run.
 */
#include "game/tracking/input_key_sequence.h"

#include "engine/async/frame_loop.h"
#include "game/tracking/image_utils.h"

namespace Lumora {

using engine::Inputs, engine::Key;

static Key Logical(Key key) {
    return key == Key::Joystick ? Key::Enter : key;
}

bool InputKeySequence::OnUpdateDetectSequence() {
    if (keySequence.empty() || !Inputs().AnyWentDown() || UiUtils::IsEnteringText()) return false;
    const double now = engine::Frames().UnscaledTime();
    KeyEvent event{{}, now};
    for (Key key : keySequence) {
        const bool isEnter = Logical(key) == Key::Enter;
        if (!Inputs().WentDown(key) &&
            !(isEnter && (Inputs().WentDown(Key::Enter) || Inputs().WentDown(Key::Joystick))))
            continue;
        event.key = Logical(key);
        break;
    }
    history_.push_back(event);
    // Up Up Up Enter still completes Up Up Enter, since the extra Up drops out here.
    if (history_.size() > keySequence.size()) history_.erase(history_.begin());

    const bool isComplete = std::equal(history_.begin(), history_.end(), keySequence.begin(), keySequence.end(),
                                       [&](const KeyEvent& pressed, Key key) {
                                           // The oldest press decides: with a timeout of 2,
                                           // presses at 0, 1 and 2.5 fail because 0 + 2 < 2.5.
                                           return pressed.key == Logical(key) && pressed.time + double(timeout) >= now;
                                       }) &&
                            (!modifierKey || Inputs().IsHeld(*modifierKey));
    if (isComplete) history_.clear();
    return isComplete;
}

bool IsAnyCompleted(std::vector<InputKeySequence>& sequences) {
    bool isAny = false;
    // No short cut with ||: each sequence must see the press for its own history.
    for (InputKeySequence& sequence : sequences) isAny |= sequence.OnUpdateDetectSequence();
    return isAny;
}

}  // namespace Lumora
