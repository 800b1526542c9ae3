// Tells each note which toggle state it is judged by.
#pragma once
#include "game/content/beatmap/note_item.h"
#include "game/gameplay/toggle_state.h"

namespace Lumora {
class DirectionalMotionDetector;
}

namespace Durazi {

class ToggleStateManagerCore : public engine::Component {
public:
    virtual engine::Ref<ToggleStateCore> GetToggleState(const NoteItem& noteItem) = 0;  // or none
    virtual std::vector<engine::Ref<Lumora::DirectionalMotionDetector>> GetAllDirectionalMotionDetectors() = 0;
};

}  // namespace Durazi
