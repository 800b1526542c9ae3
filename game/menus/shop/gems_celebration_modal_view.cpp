#include "game/menus/shop/gems_celebration_modal_view.h"

#include <glm/gtc/constants.hpp>

#include "engine/animation/path.h"
#include "engine/animation/tween.h"
#include "engine/base/format.h"
#include "engine/base/random.h"
#include "engine/ui/canvas_particles.h"
#include "game/core/sfx_manager.h"
#include "game/menus/results/number_counter.h"
#include "game/playerdata/player_data_manager.h"

template struct engine::Registered<Durazi::GemsCelebrationModalView>;
template struct engine::Registered<Durazi::GemParticlesConfig>;

namespace Durazi {

using engine::vec3;

void GemsCelebrationModalView::Fields(engine::FieldList& f) {
    CelebrationModalView::Fields(f);
    FIELDS(f, spawnParticlesPrefab, depositParticlesPrefab, gemAnimatorPrefab);
}

engine::Task<bool> GemsCelebrationModalView::PresentWithManager(engine::Ref<ViewManager> manager, int deltaGems,
                                                                engine::Task<vec3> scrollTask,
                                                                engine::Task<bool> purchaseTask) {
    using enum ViewManager::TopLevelControlHandling;
    totalDeltaGems_ = deltaGems;
    scrollTask_ = std::move(scrollTask);
    return Celebrate(manager, deltaGems, std::move(purchaseTask),
                     ViewManager::TopLevelControlHandling(int(ShowTopLevelControls) | int(UpdateTopLevelControls)));
}
void GemsCelebrationModalView::UpdateCountForUI(int delta) const {
    if (auto& player = PlayerDataManager::Instance()) player->UpdateCoinCountForUI(delta);
}

static engine::Node& Place(const engine::Node& effect, engine::Node& parent, vec3 place) {
    engine::Node& copy = engine::Instantiate(effect, parent);
    copy.position = place;
    return copy;
}

engine::Task<> GemsCelebrationModalView::RunAnimations() {
    source_ = GetNode().WorldToLocal(co_await *scrollTask_);
    destination_ = GetNode().WorldToLocal(Manager()->controlPanel->CoinIconWorldPos());
    numFlyingGems_ = 2 * int(std::nearbyint(std::sqrt(double(totalDeltaGems_) * .25)));
    Place(*spawnParticlesPrefab, GetNode(), source_);
    std::vector<engine::Task<>> gems;
    for (int i = 0; i < numFlyingGems_; ++i) gems.push_back(SpawnOneGem(i));
    co_await engine::WhenAll(std::move(gems));
}

static vec3 AnyDirection() {
    const float z = float(engine::Chance().Between(-1., 1.)),
                angle = float(engine::Chance().Between(0., 2 * glm::pi<double>()));
    return {std::sqrt(1 - z * z) * std::cos(angle), std::sqrt(1 - z * z) * std::sin(angle), z};
}

engine::Task<> GemsCelebrationModalView::SpawnOneGem(int index) {
    constexpr double delayPerGem = .05, extraDelayForParticleEffect = .5;  // seconds
    constexpr float flyDuration = 1;
    engine::Node& container = GetNode().AddChild(engine::Format("Container{0}", index));
    container.position = source_;
    auto& gem = engine::Instantiate(*gemAnimatorPrefab, container);
    gem.SetTrigger("Idle");
    co_await engine::Seconds(index * delayPerGem);
    gem.SetTrigger("SpinningDismiss");
    SfxManager::Instance()->PlayRewardCardFlick();

    // The shorter the way, the wider its bend.
    constexpr float unit = 40, varianceFactor = 10;  // canvas units; of those
    const float distance = std::max(glm::distance(source_, destination_) / unit, 2.f);
    const vec3 bend = (source_ + destination_) / 2.f + AnyDirection() * (unit * varianceFactor / distance);
    const engine::RoundPath path({source_, bend, destination_});
    const engine::Task<> scaling = ScaleOneGem(container);
    co_await engine::Animate(container, flyDuration, [&](float part) { container.position = path.At(part); });
    co_await scaling;

    container.SetActive(false);  // it is in the counter now
    Deposit(ShareOfStep(totalDeltaGems_, index, numFlyingGems_));
    SfxManager::Instance()->PlayRewardRewardMulti();
    if (index > 0) co_return;
    Place(*depositParticlesPrefab, GetNode(), destination_);
    co_await engine::Seconds(extraDelayForParticleEffect);
}

engine::Task<> GemsCelebrationModalView::ScaleOneGem(engine::Ref<engine::Node> container) {
    const auto around = [](double target, double span) {
        return vec3(float(engine::Chance().Between(target - span, target + span)));
    };
    const vec3 up = around(1.5, .25), down = around(.7, .05);
    co_await engine::TweenTo(*container, container->scale, up, .5f);
    co_await engine::TweenTo(*container, container->scale, down, .5f);
}

// ---- an effect of its own

void GemParticlesConfig::Fields(engine::FieldList& f) {
    FIELDS(f, particleSystem, initialScale, destinationScale, initialPos, destinationPos);
    f.Operation("PlayEntryAnimation", &GemParticlesConfig::Start);
}
void GemParticlesConfig::SetDestination(vec3 spawnPoint, vec3 targetPoint) {
    initialPos = spawnPoint;
    destinationPos = targetPoint;
}

engine::Task<> GemParticlesConfig::PlayEntryAnimation() {
    particleSystem->Play();
    co_await engine::WhenAll(PosTween(), ScaleTween());
    onReachDestination.Raise();
    co_await EscapeTween();
    GetNode().Destroy();
}
engine::Task<> GemParticlesConfig::PosTween() {
    constexpr float duration = 70 / 60.f;
    const auto move = [this](float part) {
        const vec3 place = glm::mix(initialPos, destinationPos, part);
        GetNode().SetWorldPosition({place.x, place.y, GetNode().WorldPosition().z});
    };
    return engine::Animate(*this, duration, move, engine::Easing::InOutQuad).GetTask();
}
engine::Task<> GemParticlesConfig::ScaleTween() {
    constexpr float delay = .45f, duration = 43 / 60.f;
    GetNode().scale = initialScale;
    return engine::TweenTo(*this, GetNode().scale, destinationScale, duration, engine::Easing::OutQuad, delay)
        .GetTask();
}
engine::Task<> GemParticlesConfig::EscapeTween() {
    return engine::TweenTo(*this, GetNode().scale, vec3(0), .5f, engine::Easing::InOutQuad).GetTask();
}

}  // namespace Durazi
