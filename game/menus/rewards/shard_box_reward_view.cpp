#include "game/menus/rewards/shard_box_reward_view.h"

#include <numbers>

#include "engine/animation/feedback.h"
#include "engine/animation/tween.h"
#include "engine/base/random.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"
#include "game/menus/rewards/shards.h"
#include "game/menus/rewards/song_box.h"
#include "game/playerdata/analytics_events.h"
#include "game/playerdata/player_data_manager.h"
#include "game/ui/navigation/keyboard_navigation_controller.h"

template struct engine::Registered<Durazi::ShardRewardChoicePicker>;
template struct engine::Registered<Durazi::ShardBoxRewardRedemptionView>;

namespace Durazi {

using engine::vec2;
using engine::vec3;

// ---- the choice

void ShardRewardChoicePicker::Fields(engine::FieldList& f) {
    FIELDS(f, leftCountLabel, rightCountLabel, progressBarContainer, leftProgressBar, rightProgressBar, leftButton,
           rightButton, selectionEntryAnimator, dismissAnimator);
}
void ShardRewardChoicePicker::OnCreate() {
    leftButton->clicked.Add(*this, [this] { ReportClicked(0); });
    rightButton->clicked.Add(*this, [this] { ReportClicked(1); });
}
void ShardRewardChoicePicker::OnUpdate() {
    if (Halix::KeyboardNavigation::WentDown(engine::Key::Left)) ReportClicked(0);
    if (Halix::KeyboardNavigation::WentDown(engine::Key::Right)) ReportClicked(1);
}
void ShardRewardChoicePicker::ReportClicked(int index) {
    if (pickedIndex_ >= 0) return;
    pickedIndex_ = index;
    completionSource_.Set(index);
}

void ShardRewardChoicePicker::Initialize(int numShards, const ShardChoice& leftChoice, const ShardChoice& rightChoice) {
    const auto show = [numShards](engine::Text& label, SongBoxProgressBar& bar, const ShardChoice& choice) {
        label.text = engine::Format("x{0}", numShards);
        bar.Initialize(choice.shardType, choice.currProgress, numShards, choice.requirement);
    };
    show(*leftCountLabel, *leftProgressBar, leftChoice);
    show(*rightCountLabel, *rightProgressBar, rightChoice);
}
engine::Task<int> ShardRewardChoicePicker::Run() {
    co_await engine::WhenAll(selectionEntryAnimator->Play(), leftProgressBar->Present(), rightProgressBar->Present());
    const int index = co_await completionSource_.GetTask();
    SfxManager::Instance()->PlayGeneralClickWeak();
    co_return index;
}
engine::Task<> ShardRewardChoicePicker::SetUpForSongBoxAnimation() {
    PickedProgressBar()->ResetPreview();
    engine::Node& bars = *progressBarContainer;
    const float middle = pickedIndex_ == 1 ? .25f : .75f;  // so that the bar of the choice comes to the middle
    SongBoxProgressBar& other = pickedIndex_ == 0 ? *rightProgressBar : *leftProgressBar;
    co_await engine::WhenAll(selectionEntryAnimator->Play({.reversed = true}), other.Dismiss(),
                             TweenTo(bars, bars.anchorMin, vec2(middle - .25f, 0), .5f).GetTask(),
                             TweenTo(bars, bars.anchorMax, vec2(middle + .25f, 1), .5f).GetTask());
}
engine::Task<> ShardRewardChoicePicker::Dismiss() {
    return dismissAnimator->Play();
}

// ---- the view

void ShardBoxRewardRedemptionView::Fields(engine::FieldList& f) {
    SongBoxRewardRedemptionViewBase::Fields(f);
    FIELDS(f, choicePicker, shardSpawningAnimator, leftShardSpawner, rightShardSpawner, songBoxAnimator);
}
void ShardBoxRewardRedemptionView::Initialize(const RoadReward& reward, const RewardDefinition& rewardDefinition,
                                              const RewardJourneyConfigs& rewardJourneyConfigs,
                                              RewardJourneyData::JourneyType type, int index) {
    ShardsRewardRedemptionViewBase::Initialize(reward, rewardDefinition, rewardJourneyConfigs, type, index);
    shardSpawningAnimator->Initialize(true);
    const auto types = rewardJourneyConfigs.shardBoxDropTable.GetRandomShardTypes();
    auto& progresses =
        PlayerDataManager::Instance()->BackendController().rewardJourneyDataProperty.Get()->songBoxUnlockProgresses;
    for (size_t i = 0; i < types.size(); ++i) {
        const auto& progress = progresses[types[i]];
        choices_[i] = {types[i], progress.numOutstanding,
                       rewardJourneyConfigs.songBoxUnlockConfig.GetRequirement(progress.numOpened)};
    }
    choicePicker->Initialize(reward.count, choices_[0], choices_[1]);

    // The second ring stands in the gaps of the first.
    constexpr float pi = std::numbers::pi_v<float>;
    const float phase = float(engine::Chance().Between(0., 2. * double(pi))), halfSector = pi / float(reward.count);
    const auto place = [&](ShardSpawner& shards, size_t i) {
        shards.Initialize(reward.count, *commonConfig->shardTypeSpecificConfigs[types[i]].shardTemplate,
                          phase + halfSector * float(i), 2 * halfSector, halfSector / 4);
    };
    place(*leftShardSpawner, 0);
    place(*rightShardSpawner, 1);
}

engine::Task<> ShardBoxRewardRedemptionView::ShowShards() {
    const bool animate = co_await shardSpawningAnimator->Play();
    co_await engine::WhenAll(leftShardSpawner->Present(animate), rightShardSpawner->Present(animate));
    co_await engine::Seconds(shardsFlyOutDelayMs / 1000.);
    SfxManager::Instance()->PlayRewardShardMove();
    co_await engine::WhenAll(MoveToAnchor(leftShardSpawner, .25f), MoveToAnchor(rightShardSpawner, .755f));
}
engine::Task<> ShardBoxRewardRedemptionView::MoveToAnchor(engine::Ref<ShardSpawner> shards, float placeOnScreen) {
    using enum ShardSpawner::PositionSpecType;
    const engine::Camera& camera = *commonConfig->previewerCamera;
    const vec2 pixels = camera.TargetSize() * vec2(placeOnScreen, .5f);
    const vec3 anchor = camera.ScreenToWorld({pixels, -camera.GetNode().position.z});
    engine::Node& node = shards->GetNode();
    const auto move = [&node, from = node.WorldPosition(), anchor](float part) {
        node.SetWorldPosition(glm::mix(from, anchor, part));
    };
    co_await engine::WhenAll(shards->Animate({}, {{Spread, 1}, {Spawn, .5f}}),
                             engine::Animate(node, 1.25f, move, engine::Easing::InOutQuad, .5f).GetTask());
}

engine::Task<ShardBoxRewardRedemptionView::RedemptionResult> ShardBoxRewardRedemptionView::RunAnimator() {
    SetEnableSpeedUp(true);
    co_await ShowShards();
    const int picked = co_await choicePicker->Run();
    SetEnableSpeedUp(false);
    const BeatmapDifficulty shardType = choices_[size_t(picked)].shardType;
    AnalyticsManagerStarPath::TrackShardBoxChoicePick(shardType, choices_[size_t(1 - picked)].shardType);
    songBoxAnimator->Initialize(*commonConfig->shardTypeSpecificConfigs[shardType].songBoxTemplate);

    const auto kept = picked == 0 ? leftShardSpawner : rightShardSpawner,
               other = picked == 0 ? rightShardSpawner : leftShardSpawner;
    engine::Node& ring = kept->GetNode();
    const auto redeemed = co_await WhenAll(TryRedeemRoadReward(),
                                           {other->Dismiss(.5f), TweenTo(ring, ring.position, vec3(0), .5f).GetTask(),
                                            choicePicker->SetUpForSongBoxAnimation()});
    if (!redeemed) co_return RedemptionResult::Failure;
    const auto& songs = redeemed->unlockedMusics;
    co_await FillSongBox(kept, choicePicker->PickedProgressBar(), shardType,
                         songs.empty() ? std::nullopt : std::optional(songs.front()), false);
    co_return RedemptionResult::Success;
}
engine::Task<> ShardBoxRewardRedemptionView::DismissAnimator() {
    return engine::WhenAll(ShardsRewardRedemptionViewBase::DismissAnimator(), choicePicker->Dismiss());
}

}  // namespace Durazi
