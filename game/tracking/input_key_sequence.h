// Keys that developers press one after another to switch something on:
//     triggers: [ { keySequence: [F6] } { keySequence: [Up Up Enter]  timeout: 2 } ]
#pragma once
#include "engine/input/input.h"

namespace Lumora {

// The joystick's button counts as Enter.
class InputKeySequence {
public:
    float timeout = 1;                       // seconds in which all keys must be pressed
    std::vector<engine::Key> keySequence;    // oldest first; none: it never completes
    std::optional<engine::Key> modifierKey;  // held while the last key is pressed
    void Fields(engine::FieldList& f) { FIELDS(f, timeout, keySequence, modifierKey); }

    // Once a frame. True in the frame that completes it; then it takes the whole sequence again.
    bool OnUpdateDetectSequence();

private:
    struct KeyEvent {
        std::optional<engine::Key> key;  // none: one that doesn't belong here
        double time;
    };
    std::vector<KeyEvent> history_;  // the newest ones, oldest first
};

// Asks all of them, once a frame.
bool IsAnyCompleted(std::vector<InputKeySequence>& sequences);

}  // namespace Lumora
