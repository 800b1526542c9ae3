#include "game/gameplay/lane_toggle_states.h"

template struct engine::Registered<Durazi::LaneToggleStates>;

namespace Durazi {

ToggleState& LaneToggleStates::StateOf(int lane) {
    auto& state = states_[lane];
    if (!state) state = GetNode().AddChild(std::to_string(lane)).Add<ToggleState>();
    return *state;
}

}  // namespace Durazi
