#include "game/gameplay/toggle_state.h"

#include <limits>
#include <stdexcept>

template struct engine::Registered<Durazi::ToggleState>;
template struct engine::Registered<Durazi::ToggleStateHub>;
template struct engine::Registered<Durazi::CircleToggleState>;
template struct engine::Registered<Durazi::ToggleStateVisualizer>;

namespace Durazi {

void ToggleState::Fields(engine::FieldList& f) {
    FIELDS(f, consumable);
}
void ToggleStateHub::Fields(engine::FieldList& f) {
    FIELDS(f, inputStates, mode);
}

void ToggleStateHub::Consume() {
    switch (mode) {
        case Mode::Min:
            for (auto& state : inputStates) state->Consume();
            return;
        case Mode::Max:
            return;
        case Mode::ValueAndConditions:
            return inputStates.at(0)->Consume();
    }
    throw std::out_of_range("mode");
}

float ToggleStateHub::Progress() const {
    constexpr float infinity = std::numeric_limits<float>::infinity();
    float progress = mode == Mode::Min ? infinity : -infinity;
    switch (mode) {
        case Mode::Min:
            for (auto& state : inputStates) progress = std::min(progress, state->Progress());
            return progress;
        case Mode::Max:
            for (auto& state : inputStates) progress = std::max(progress, state->Progress());
            return progress;
        case Mode::ValueAndConditions:
            for (size_t i = 1; i < inputStates.size(); ++i)
                if (!inputStates[i]->IsFullProgress()) return 0;
            return inputStates.at(0)->Progress();
    }
    throw std::out_of_range("mode");
}

ToggleStateHub& ToggleStateHub::CreateHub(const std::string& name, engine::Ref<ToggleStateCore> state1,
                                          engine::Ref<ToggleStateCore> state2, Mode mode, engine::Node& parent) {
    auto& hub = parent.AddChild(name).Add<ToggleStateHub>();
    for (auto& state : {state1, state2})
        if (state) hub.inputStates.push_back(state);
    hub.mode = mode;
    return hub;
}

void CircleToggleState::Fields(engine::FieldList& f) {
    ToggleStateHub::Fields(f);
    FIELDS(f, neighbours);
}

float CircleToggleState::Progress() const {
    size_t row = 0, longest = 0;
    for (size_t i = 0; i < 2 * inputStates.size(); ++i) {  // twice round, for a row that goes on past the last one
        row = inputStates[i % inputStates.size()]->IsFullProgress() ? row + 1 : 0;
        longest = std::max(longest, row);
    }
    return std::min(1.f, float(longest) / float(neighbours));
}

void ToggleStateVisualizer::OnStart() {
    spriteRenderer_ = GetNode().Get<engine::SpriteRenderer>();
    toggleStateCore_ = GetNode().Get<ToggleStateCore>();
}
void ToggleStateVisualizer::OnUpdate() {
    spriteRenderer_->color = toggleStateCore_->IsFullProgress() ? engine::vec4(1, 0, 0, 1) : engine::vec4(1);
}

}  // namespace Durazi
