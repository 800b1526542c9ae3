#include "game/menus/roads/reward_road.h"

#include <glm/common.hpp>

#include "engine/animation/feedback.h"
#include "engine/animation/tween.h"
#include "engine/ui/scroll_area.h"
#include "game/core/localization.h"
#include "game/playerdata/player_data_manager.h"
#include "game/shell/failure_dialog.h"

template struct engine::Registered<Durazi::RoadViewBaseConfig>;

namespace Durazi {

using engine::vec2;
using engine::vec3;

void RoadRewardBlockBase::Fields(engine::FieldList& f) {
    FIELDS(f, progressStateColorConfig, progressLineBlock, blockWidth);
}
void RoadRewardBlockBase::OnCreate() {
    GetNode().size.x = blockWidth;
}

void RoadViewBaseConfig::Fields(engine::FieldList& f) {
    FIELDS(f, readyAnimator, blockContainer, blockScrollView, scrollContentLayoutGroup, blockLayoutGroup,
           progressLineBackground, progressLineForeground, progressTipParticles, redemptionViewTemplates);
}

void RoadViewBase::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, blockTemplate);
}
void RoadViewBase::OnCreate() {
    SimpleCanvasView::OnCreate();
    config = GetNode().Get<RoadViewBaseConfig>();
}

// ---- scrolling

void RoadViewBase::Initialize(engine::Property<vec2>& latLong) {
    latLongTracker_.emplace(latLong);
    BindLatLongTracker();
    config->blockScrollView->moved.Add(*this, [this] {
        scrollLatLong_.Set({0, -config->blockScrollView->Offset().x * scrollToLongitudeScale});
        UpdateBlocksVisibility();
    });
}
void RoadViewBase::BindLatLongTracker() {
    if (latLongTracker_) latLongTracker_->BindFrom(scrollLatLong_);
}

void RoadViewBase::UpdateBlocksVisibility() {
    const engine::ScrollArea& window = *config->blockScrollView;
    const float step = blockTemplate->blockWidth + config->blockLayoutGroup->spacing;
    const float left = window.Offset().x - config->scrollContentLayoutGroup->padding.x,
                right = left + window.GetNode().Area().Size().x;
    float place = config->blockLayoutGroup->padding.x;
    for (auto& block : allBlocks_) {
        block->SetIsVisible(left - visibilityPadding - blockTemplate->blockWidth <= place &&
                            place < right + visibilityPadding);
        place += step;
    }
}

float RoadViewBase::ComputeNormalizedPositionForScrolling(float x) const {
    const auto count = float(blockTargets_.size());
    const engine::vec4 &outer = config->scrollContentLayoutGroup->padding, &inner = config->blockLayoutGroup->padding;
    const float window = config->blockScrollView->GetNode().Area().Size().x;
    const float range = config->blockLayoutGroup->spacing * (count - 1) + blockTemplate->blockWidth * count + outer.x +
                        outer.z + inner.x + inner.z - window;
    return range <= 0 ? 0 : glm::clamp((outer.x + x - window / 2) / range, 0.f, 1.f);
}
void RoadViewBase::ScrollToProgress(int progress) {
    engine::ScrollArea& window = *config->blockScrollView;
    const float position = ComputeNormalizedPositionForScrolling(TipPositionOfProgress(progress));
    window.GlideTo(window.OffsetAt({position, 0}), .5f).Forget();
}

// ---- progress

void RoadViewBase::InitializeFull(const RewardDefinitions& definitions,
                                  std::shared_ptr<const RewardJourneyConfigs> configs,
                                  const engine::Property<int>& playerProgress) {
    rewardDefinitions_ = definitions;
    rewardJourneyConfigs_ = std::move(configs);
    for (RoadRewardBlockBase* block : config->blockContainer->GetInTree<RoadRewardBlockBase>(true)) {
        allBlocks_.emplace_back(*block);
        blockTargets_.push_back(block->Target());
    }
    UpdateBlocksVisibility();
    ForEach(*this, playerProgress.Values(), [this](int progress) { UpdatePlayerProgress(progress); }).Forget();
    config->readyAnimator->Play().Forget();
}

// The line fills the middle of each block. Between two of them it waits for the whole way to the next target.
float RoadViewBase::TipPositionOfProgress(int progress) const {
    if (blockTargets_.empty()) return 0;
    const auto count = float(blockTargets_.size());
    const float width = blockTemplate->blockWidth, line = blockTemplate->progressLineBlock;
    const float spacing = config->blockLayoutGroup->spacing, padding = config->blockLayoutGroup->padding.x;
    const float edge = (width - line) / 2;  // before the line of a block
    if (progress >= blockTargets_.back()) return width * count + spacing * (count - 1) + padding - edge;
    const auto part = [](int done, int whole) {
        return whole == 0 ? 0.f : glm::clamp(float(done) / float(whole), 0.f, 1.f);
    };
    if (progress < blockTargets_.front())
        return glm::mix(progressLineStart, edge + padding, part(progress, blockTargets_.front()));
    const auto next = size_t(std::ranges::upper_bound(blockTargets_, progress) - blockTargets_.begin());
    const int reached = blockTargets_[next - 1];
    return width * float(next) + spacing * float(next - 1) + padding - edge +
           (width - line + spacing) * part(progress - reached, blockTargets_[next] - 1 - reached);
}
void RoadViewBase::UpdatePlayerProgress(int progress) {
    const vec2 size(TipPositionOfProgress(progress) - progressLineStart, 0);
    config->progressLineBackground->size = config->progressLineForeground->size = size;
}

engine::Task<> RoadViewBase::ShowTipParticles() {
    engine::Node& tip = *config->progressTipParticles;
    tip.SetActive(true);
    return TweenTo(tip, tip.scale, vec3(1), tipParticlesScaleDuration).GetTask();
}
engine::Task<> RoadViewBase::HideTipParticles() {
    engine::Node& tip = *config->progressTipParticles;
    co_await TweenTo(tip, tip.scale, vec3(0), tipParticlesScaleDuration);
    tip.SetActive(false);
}

// ---- on the stack

engine::Task<> RoadViewBase::Dismiss(bool animate) {
    return engine::WhenAll(HideTipParticles(), SimpleCanvasView::Dismiss(animate));
}
engine::Task<> RoadViewBase::EnterBackground(ViewIdentifier child, bool animate) {
    if (latLongTracker_) latLongTracker_->Unbind();
    return engine::WhenAll(HideTipParticles(), SimpleCanvasView::EnterBackground(child, animate));
}
engine::Task<> RoadViewBase::EnterForeground(ViewIdentifier child, bool animate) {
    co_await engine::WhenAll(ShowTipParticles(), SimpleCanvasView::EnterForeground(child, animate));
    BindLatLongTracker();
}

void RoadViewBase::ShowRedemptionView(const RoadReward& reward, RewardJourneyData::JourneyType journeyType,
                                      int blockIndex) {
    const auto chosen = RewardRedemptionViewCollection::Choose(config->redemptionViewTemplates, reward.itemIdentifier);
    if (!chosen) {
        PlayerDataManager::Instance()->BackendController().RedeemRoadReward(journeyType, blockIndex).Forget();
        return;
    }
    RewardRedemptionViewBase& presentation = Instantiate(*chosen, Manager()->GetNode());
    presentation.Initialize(reward, *rewardDefinitions_[reward.itemIdentifier], *rewardJourneyConfigs_, journeyType,
                            blockIndex);
    ShowRedemptionViewAsync(presentation).Forget();
}
engine::Task<> RoadViewBase::ShowRedemptionViewAsync(engine::Ref<RewardRedemptionViewBase> presentation) {
    using Result = RewardRedemptionViewBase::RedemptionResult;
    if (co_await presentation->PresentWithManager(Manager()) == Result::Success) co_return;
    co_await ShowFailureDialog(*Manager(), "dialog_unable_to_redeem_reward_message");
}

}  // namespace Durazi
