#include "game/menus/rewards/reward_stage.h"

#include "game/ui/widgets/small_widgets.h"

template struct engine::Registered<Durazi::RewardStage>;

namespace Durazi {

using SceneObjectHelperExtension::SetLayerToAllChildren;

void RewardStage::OnCreate() {
    SetLayerToAllChildren(GetNode(), GetNode().layer);
}

engine::Node& PlaceOnStage(const engine::Node& original, engine::Node& parent) {
    engine::Node& copy = Instantiate(original, parent);
    SetLayerToAllChildren(copy, parent.layer);
    return copy;
}

}  // namespace Durazi
