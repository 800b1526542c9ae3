#include "game/menus/rewards/gems_reward_view.h"

#include <glm/gtc/quaternion.hpp>
#include <numbers>

#include "engine/animation/animator.h"
#include "engine/animation/path.h"
#include "engine/animation/tween.h"
#include "engine/base/random.h"
#include "engine/graphics/texture.h"
#include "engine/ui/image.h"
#include "game/core/sfx_manager.h"
#include "game/menus/results/number_counter.h"
#include "game/menus/rewards/reward_stage.h"
#include "game/playerdata/player_data_manager.h"
#include "game/shell/view_manager.h"

template struct engine::Registered<Durazi::GemsRewardRedemptionAnimator>;
template struct engine::Registered<Durazi::GemsRewardRedemptionView>;

namespace Durazi {

using engine::Easing;
using engine::vec3;

void GemsRewardRedemptionAnimator::Fields(engine::FieldList& f) {
    FIELDS(f, spawnParticlesTemplate, gemHighlightTemplate, gemTemplate, stage, spawnRadius, spawnRadiusSpan,
           normalSpan, normalDirection);
}

// A single gem is in a hurry.
const GemsRewardRedemptionAnimator::Pace& GemsRewardRedemptionAnimator::GetPace() const {
    static constexpr Pace one{.spawn = .3f, .fly = .6f, .rotation = .5f, .highlight = .75f, .scaleStep = .15f},
        several{.spawn = .7f, .fly = 1.1f, .rotation = 1, .highlight = 1.5f, .scaleStep = .3f};
    return gems_.size() < 2 ? one : several;
}

// ---- where they appear

static float Between(float from, float to) {
    return float(engine::Chance().Between(double(from), double(to)));
}
constexpr float wholeTurn = 2 * std::numbers::pi_v<float>;

static vec3 DirectionOf(vec3 way) {  // none when there is hardly any way
    const float length = glm::length(way);
    return length > 1e-5f ? way / length : vec3(0);
}
static engine::quat AnyRotation() {  // all are equally likely
    const float part = Between(0, 1), a = Between(0, wholeTurn), b = Between(0, wholeTurn);
    const float near = std::sqrt(1 - part), far = std::sqrt(part);
    return {far * std::cos(b), near * std::sin(a), near * std::cos(a), far * std::sin(b)};
}

void GemsRewardRedemptionAnimator::Initialize(int aNumGems, int inputTotalDelta) {
    totalDelta_ = inputTotalDelta;
    gems_.clear();
    const float phase = Between(0, wholeTurn), step = wholeTurn / float(aNumGems);
    const vec3 normal = DirectionOf(normalDirection), across = DirectionOf(glm::cross(normal, vec3(1, 0, 0))),
               along = glm::cross(across, normalDirection);
    for (int i = 0; i < aNumGems; ++i) {
        const engine::quat rotation = AnyRotation();
        const float angle = phase + step * float(i) + Between(-step / 4, step / 4);
        const float offset = Between(-normalSpan, normalSpan);
        const float radius = aNumGems < 2 ? 0 : Between(spawnRadius - spawnRadiusSpan, spawnRadius + spawnRadiusSpan);
        gems_.push_back({rotation, normal * offset + (along * std::cos(angle) + across * std::sin(angle)) * radius});
    }
    for (int i = 1; i < aNumGems; ++i)  // they leave in any order
        std::swap(gems_[size_t(i)], gems_[size_t(engine::Chance().Between(0, i + 1))]);
}

engine::Task<> GemsRewardRedemptionAnimator::PlaySpawnAnimation() {
    std::vector<engine::Task<>> arrivals;
    const float duration = GetPace().spawn;
    for (int i = 0; Gem & gem : gems_) {
        engine::Node& container = stage->AddChild("Container" + std::to_string(i++));
        container.layer = stage->layer;
        container.scale = vec3(0);
        gem.container = container;
        gem.model = PlaceOnStage(*gemTemplate, container);
        gem.model->SetTrigger("Idle");
        const auto turn = [&container, to = gem.rotation](float part) {
            container.SetLocalRotation(glm::slerp(engine::quat(1, 0, 0, 0), to, part));
        };
        arrivals.push_back(Animate(container, duration, turn).GetTask());
        arrivals.push_back(TweenTo(container, container.position, gem.place, duration, Easing::OutBack).GetTask());
        arrivals.push_back(TweenTo(container, container.scale, vec3(.4f), duration, Easing::OutBack).GetTask());
    }
    PlaceOnStage(*spawnParticlesTemplate, *stage);
    SfxManager::Instance()->PlayRewardShardEnter();
    co_await engine::WhenAll(std::move(arrivals));
}

// ---- how they fly

// Seconds. At its goal a gem sinks into the counter; its clip is made for a flight with several.
constexpr float sinking = .15f, flightClip = 1.25f;

engine::Task<> GemsRewardRedemptionAnimator::PlayFlyingAnimation(vec3 target) {
    std::vector<engine::Task<>> flights;
    for (int i = 0; i < int(gems_.size()); ++i) flights.push_back(FlyOneGem(i, target));
    return engine::WhenAll(std::move(flights));
}

engine::Task<> GemsRewardRedemptionAnimator::FlyOneGem(int i, vec3 target) {
    const Gem gem = gems_[size_t(i)];
    const Pace pace = GetPace();
    const int count = int(gems_.size());
    if (i > 0) co_await engine::Seconds(i * intervalMs / 1000.);

    engine::Node& container = *gem.container;
    gem.model->speed = flightClip / (pace.fly + sinking);
    gem.model->SetTrigger("SpinningDismiss");
    SfxManager::Instance()->PlayRewardCardFlick();
    const auto turnBack = [&container, from = container.LocalRotation()](float part) {
        container.SetLocalRotation(glm::slerp(from, engine::quat(1, 0, 0, 0), part));
    };
    TweenTo(container, container.scale, vec3(.6f), pace.scaleStep);
    TweenTo(container, container.scale, vec3(.25f), pace.scaleStep, Easing::OutQuad, pace.scaleStep);
    co_await engine::WhenAll(Animate(container, pace.rotation, turnBack, Easing::Linear).GetTask(),
                             FlyAlongPath(gem.container, target));

    container.SetActive(false);  // it is in the counter now
    Count(ShareOfStep(totalDelta_, i, count));
    SfxManager::Instance()->PlayRewardRewardMulti();
    if (i > 0) co_return;
    engine::Node& highlight = PlaceOnStage(*gemHighlightTemplate, *stage);
    highlight.SetWorldPosition(target);
    highlight.SetWorldRotation({1, 0, 0, 0});
    co_await engine::Seconds(double(pace.highlight));
}

engine::Task<> GemsRewardRedemptionAnimator::FlyAlongPath(engine::Ref<engine::Node> container, vec3 target) {
    const vec3 start = container->WorldPosition(), way = target - start;
    const float first = Between(.2f, .3f), second = Between(.35f, .45f);
    const vec3 axis = std::abs(way.x) < .001f ? vec3(1, 0, 0) : vec3(0, 1, 0);
    const vec3 aside = DirectionOf(glm::cross(axis, way)), forward = DirectionOf(way);
    const float turn = Between(0, wholeTurn), more = Between(-.3f, .3f);
    const auto bend = [&](float part, float angle) {
        return start + way * part + glm::angleAxis(angle, forward) * aside * (part * glm::length(way) * .3f);
    };
    const engine::RoundPath path({start, bend(first, turn), bend(second, turn + more), target});
    const auto follow = [&node = *container, path](float part) { node.SetWorldPosition(path.At(part)); };
    co_await Animate(*container, GetPace().fly, follow, Easing::InCubic);
    co_await engine::Seconds(double(sinking));
}

engine::Task<> GemsRewardRedemptionAnimator::Dismiss() {
    return TweenTo(*stage, stage->scale, vec3(0), .2f).GetTask();
}

// ---- the counter

void GemsRewardRedemptionAnimator::HoldBack(int gems) {
    totalDelta_ = gems;
    Count(-gems);
}
void GemsRewardRedemptionAnimator::Count(int gems) {
    owed_ -= gems;
    if (gems != 0 && PlayerDataManager::Instance()) PlayerDataManager::Instance()->UpdateCoinCountForUI(gems);
}

// ---- the view

void GemsRewardRedemptionView::Fields(engine::FieldList& f) {
    FIELDS(f, animator, targetPositioner, previewerCamera, picture);
}
void GemsRewardRedemptionView::OnCreate() {
    RewardRedemptionViewBase::OnCreate();
    const engine::vec2 screen = engine::ScreenSize();
    picture->texture = previewerCamera->target = std::make_shared<engine::Texture>(int(screen.x), int(screen.y));
}
void GemsRewardRedemptionView::Initialize(const RoadReward& reward, const RewardDefinition&,
                                          const RewardJourneyConfigs&, RewardJourneyData::JourneyType type, int index) {
    journeyType_ = type;
    blockIndex_ = index;
    animator->Initialize(reward.count);
}

engine::Task<GemsRewardRedemptionView::RedemptionResult> GemsRewardRedemptionView::TryRedeemRoadReward() {
    const auto result =
        co_await PlayerDataManager::Instance()->BackendController().RedeemRoadReward(journeyType_, blockIndex_);
    if (!result || result->shardRewardResult || result->reward.rewardType != SimpleRewardType::Gems)
        co_return RedemptionResult::Failure;
    animator->HoldBack(result->reward.GemsCount());
    co_return RedemptionResult::Success;
}

engine::Task<GemsRewardRedemptionView::RedemptionResult> GemsRewardRedemptionView::RunAnimator() {
    const RedemptionResult result = co_await WhenAll(TryRedeemRoadReward(), {animator->PlaySpawnAnimation()});
    if (result != RedemptionResult::Success) co_return result;
    SetEnableSpeedUp(true);
    co_await animator->PlayFlyingAnimation(FlightTarget());
    SetEnableSpeedUp(false);
    co_return result;
}

vec3 GemsRewardRedemptionView::FlightTarget() const {
    const TopLevelControlPanel& bar = *Manager()->controlPanel;
    const bool countsGems = std::ranges::count(bar.supportedControls, ControlConfig::CoinCount) > 0;
    const engine::vec2 place = countsGems
                                   ? bar.CoinIconScreenPos()
                                   : engine::vec2(previewerCamera->WorldToScreen(targetPositioner->WorldPosition()));
    return previewerCamera->ScreenToWorld({place, 500});
}

}  // namespace Durazi
