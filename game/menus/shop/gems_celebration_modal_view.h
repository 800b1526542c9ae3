// New gems fly to the gem counter of the bar, which grows as they arrive.
#pragma once
#include "engine/animation/animator.h"
#include "game/menus/celebration_modal_view.h"

namespace engine {
class CanvasParticles;
}

namespace Durazi {

class GemsCelebrationModalView final : public CelebrationModalView {
public:
    engine::Asset<engine::Node> spawnParticlesPrefab,
        depositParticlesPrefab;                         // where the gems start and where they end
    engine::Asset<engine::Animator> gemAnimatorPrefab;  // with the triggers "Idle" and "SpinningDismiss"
    void Fields(engine::FieldList&) override;

    // `scrollTask` tells where the gems start, `purchaseTask` whether they were granted. Both places are in the world.
    engine::Task<bool> PresentWithManager(engine::Ref<ViewManager> manager, int deltaGems,
                                          engine::Task<engine::vec3> scrollTask, engine::Task<bool> purchaseTask);

    ControlConfig Controls() const override { return ControlConfig::CoinCount; }

private:
    engine::Task<> RunAnimations() override;
    void UpdateCountForUI(int delta) const override;
    engine::Task<> SpawnOneGem(int index);
    engine::Task<> ScaleOneGem(engine::Ref<engine::Node> container);

    std::optional<engine::Task<engine::vec3>> scrollTask_;
    engine::vec3 source_{0}, destination_{0};  // on this view's canvas
    int totalDeltaGems_ = 0, numFlyingGems_ = 0;
};

// An effect that flies from one place to another, grows on its way and vanishes there.
class GemParticlesConfig final : public engine::Component {
public:
    engine::Ref<engine::CanvasParticles> particleSystem;
    engine::vec3 initialScale{1}, destinationScale{1};
    engine::vec3 initialPos{0}, destinationPos{0};  // in the world
    void Fields(engine::FieldList&) override;

    void SetDestination(engine::vec3 spawnPoint, engine::vec3 targetPoint);
    engine::Task<> PlayEntryAnimation();
    engine::Event<> onReachDestination;

private:
    void Start() { PlayEntryAnimation().Forget(); }  // for animations and sequences
    engine::Task<> PosTween();
    engine::Task<> ScaleTween();
    engine::Task<> EscapeTween();
};

}  // namespace Durazi
