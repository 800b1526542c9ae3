#include "game/menus/rewards/reward_particles.h"

#include "engine/animation/tween.h"

template struct engine::Registered<Durazi::ShrinkableParticles>;
template struct engine::Registered<Durazi::RewardUnlockedParticles>;
template struct engine::Registered<Durazi::RewardUnlockedParticlesPool>;

namespace Durazi {

engine::Task<> ShrinkableParticles::Expand() {
    engine::Node& node = GetNode();
    KillTweens(node);  // or the end of a running Shrink would hide them
    node.SetActive(true);
    co_await TweenTo(node, node.scale, engine::vec3(FullScale()), shrinkDuration);
}
engine::Task<> ShrinkableParticles::Shrink() {
    engine::Node& node = GetNode();
    KillTweens(node);
    co_await TweenTo(node, node.scale, engine::vec3(0), shrinkDuration);
    node.SetActive(false);
}

void RewardUnlockedParticles::Fields(engine::FieldList& f) {
    FIELDS(f, containerScale);
}
void RewardUnlockedParticles::SetContainerWidth(float width) {
    particleScale_ = containerScale * width;
    GetNode().scale = engine::vec3(particleScale_);
}

void RewardUnlockedParticlesPool::Fields(engine::FieldList& f) {
    FIELDS(f, particlesTemplate);
}
RewardUnlockedParticles& RewardUnlockedParticlesPool::Retain(engine::Node& container) {
    if (pool_.empty()) return Instantiate(*particlesTemplate, container);
    RewardUnlockedParticles& particles = *pool_.back();
    pool_.pop_back();
    particles.GetNode().SetParent(container, engine::Keep::LocalPlace);
    return particles;
}
void RewardUnlockedParticlesPool::Release(RewardUnlockedParticles& particles) {
    particles.GetNode().SetParent(GetNode(), engine::Keep::LocalPlace);
    pool_.emplace_back(particles);
}

}  // namespace Durazi
