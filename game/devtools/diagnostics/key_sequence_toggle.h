// What switches a developer's tool on and off: keys pressed one after another, or fingers held on a touch screen.
#pragma once
#include "game/tracking/input_key_sequence.h"

namespace RuntimeStatus {

class InputTouchCondition {
public:
    int touchCount = 1;  // fingers at least; 0: never
    float duration = 0;  // seconds
    void Fields(engine::FieldList& f) { FIELDS(f, touchCount, duration); }

    // Once a frame. True when they have been held so long, and again after each further duration.
    bool OnUpdateDetectCondition();

private:
    float touchElapsed_ = 0;
};

struct KeySequenceToggle {
    std::vector<Lumora::InputKeySequence> keySequences;
    std::vector<InputTouchCondition> touchConditions;
    void Fields(engine::FieldList& f) { FIELDS(f, keySequences, touchConditions); }

    bool OnUpdateCheck();  // once a frame: asks all of them
};

}  // namespace RuntimeStatus
