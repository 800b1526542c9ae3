// Where the things that a player wins stand: on a layer that only a camera of their own sees, over the menus.
#pragma once
#include "engine/objects/scene.h"

namespace Durazi {

// Brings all that is below its node to the node's layer.
class RewardStage final : public engine::Component {
public:
    void Fields(engine::FieldList&) override {}
    void OnCreate() override;
};

// A copy of a template, on the layer of its new parent.
engine::Node& PlaceOnStage(const engine::Node& original, engine::Node& parent);
template <class T>
T& PlaceOnStage(const T& original, engine::Node& parent) {
    return *PlaceOnStage(original.GetNode(), parent).template Get<T>();
}

}  // namespace Durazi
