// One toggle state for each lane. Until bodies are judged it is developers, scripts and tests who fill them.
#pragma once
#include <map>

#include "game/gameplay/toggle_state_manager.h"

namespace Durazi {

class LaneToggleStates final : public ToggleStateManagerCore {
public:
    ToggleState& StateOf(int lane);  // made when it is first asked for
    engine::Ref<ToggleStateCore> GetToggleState(const NoteItem& noteItem) override {
        return StateOf(noteItem.targetLane);
    }
    std::vector<engine::Ref<Lumora::DirectionalMotionDetector>> GetAllDirectionalMotionDetectors() override {
        return {};
    }

private:
    std::map<int, engine::Ref<ToggleState>> states_;
};

}  // namespace Durazi
