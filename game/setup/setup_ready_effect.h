// A flash, a wave over the whole screen and a sound: the players are ready, and the song is about to begin.
#pragma once
#include "engine/objects/scene.h"

namespace engine {
class Animator;
}

namespace Durazi {

class SetupReadyEffectController final : public engine::Component {
public:
    engine::Ref<engine::Animator> animator;  // flash and wave are parts of its clip
    float animationDuration = 1.5f;          // seconds until Play ends
    engine::Task<> Play();
    void Fields(engine::FieldList&) override;
};

}  // namespace Durazi
