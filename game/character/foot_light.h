// The light on the ground below a character's foot. Character and ground have cameras of their own, so it lies where
// the foot appears.
#pragma once
#include "game/character/body_rig.h"

namespace engine {
class Renderer;
}

namespace Durazi {

class AvatarAnimator;
class OnePlayerGameEngine;

class FootLight final : public engine::Component {
public:
    engine::Ref<OnePlayerGameEngine> player;
    engine::Ref<engine::Renderer> light;  // off while nobody sees the character
    bool isLeft = true;

    void Fields(engine::FieldList&) override;
    void OnLateUpdate() override;

private:
    bool IsSeen();
    engine::Ref<AvatarAnimator> character_;  // none until it is loaded
};

}  // namespace Durazi
