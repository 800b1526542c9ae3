/*
 * Redeems a road reward made of shards and plays its show. Initialize picks the models by the
 * reward's identifier, then RunAnimator lets the shards appear while the backend redeems, and
 * passes both on to FillSongBox. There the shards fly while the box comes in, and each arrival
 * calls SongBoxAnimator::Increment, which moves bar and box on by one. The box opens only if a
 * song was won that could be resolved; otherwise it idles.
 */
#include "game/menus/rewards/shards_reward_view.h"

#include "game/menus/rewards/shards.h"
#include "game/menus/rewards/song_box.h"
#include "game/playerdata/player_data_manager.h"

template struct engine::Registered<Durazi::ShardsRewardRedemptionView>;

namespace Durazi {

// ---- what all presentations of shards share

void ShardsRewardRedemptionViewBase::Initialize(const RoadReward&, const RewardDefinition&, const RewardJourneyConfigs&,
                                                RewardJourneyData::JourneyType type, int index) {
    journeyType_ = type;
    blockIndex_ = index;
}

engine::Task<std::optional<ShardsRewardRedemptionViewBase::ShardRedemptionResult>>
ShardsRewardRedemptionViewBase::TryRedeemRoadReward() {
    const auto redeemed =
        co_await PlayerDataManager::Instance()->BackendController().RedeemRoadReward(journeyType_, blockIndex_);
    // An answer without a shard result counts as failed too, as there is no progress to start the
    // bar from.
    if (!redeemed || !redeemed->shardRewardResult) co_return std::nullopt;
    const ShardRewardResult& shards = *redeemed->shardRewardResult;
    ShardRedemptionResult result{{}, shards.initialBoxProgress, shards.initialRequirement};
    // Songs that can't be resolved, or that lack either of the two charts, are left out. If none
    // remains, the box won't open, yet the redemption still counts as done.
    for (const UnlockedSong& unlocked : shards.unlockedBeatmaps)
        if (const auto song = WonSong::Resolve(unlocked); song && song->catchBeatmapInfo && song->slashBeatmapInfo)
            result.unlockedMusics.push_back(*song);
    co_return result;
}

engine::Task<> ShardsRewardRedemptionViewBase::FillSongBox(engine::Ref<ShardSpawner> shards,
                                                           engine::Ref<SongBoxProgressBar> bar,
                                                           BeatmapDifficulty shardType,
                                                           std::optional<WonSong> unlockedSong, bool showsBar) {
    using enum ShardSpawner::PositionSpecType;
    const auto musicInfo = unlockedSong ? unlockedSong->musicInfo : nullptr;
    if (unlockedSong) commonConfig->ShowUnlockedSong(*unlockedSong);
    // Has to come before the shards start, since Increment does nothing until the box has its bar.
    // The bar is passed even when showsBar is false, so that the box's own fill still grows.
    GetSongBoxAnimator().Prepare(bar, musicInfo);
    SetEnableSpeedUp(true);
    SfxManager::Instance()->PlayRewardShardMove();
    const auto count = [box = &GetSongBoxAnimator()] { box->Increment(); };
    // A shard spreads for 1.8 s, stays for .75 s because the ring is the same, and converges in .3
    // s: it arrives 2.85 s after its own start. The box waits 1.05 s and takes 2.75 s to land, so
    // it can open after 3.8 s.
    co_await engine::WhenAll(shards->Animate(count, {{Spread, 1.8f}, {Spread, .75f}, {Converge, .3f}}),
                             RunSongBoxAnimation(showsBar ? bar : nullptr, musicInfo != nullptr));
    TryShowUnlockedMusicInfo(shardType, musicInfo);
    SetEnableSpeedUp(false);
}
engine::Task<> ShardsRewardRedemptionViewBase::RunSongBoxAnimation(engine::Ref<SongBoxProgressBar> arrivingBar,
                                                                   bool open) {
    co_await engine::Seconds(songBoxPresentDelayMs / 1000.);
    std::vector<engine::Task<>> arrivals{GetSongBoxAnimator().Present()};
    if (arrivingBar) arrivals.push_back(arrivingBar->Present());
    co_await engine::WhenAll(std::move(arrivals));
    co_await (open ? GetSongBoxAnimator().Open() : GetSongBoxAnimator().Idle());
}

// ---- shards of one difficulty

void ShardsRewardRedemptionView::Fields(engine::FieldList& f) {
    SongBoxRewardRedemptionViewBase::Fields(f);
    FIELDS(f, shardSpawningAnimator, shardSpawner, songBoxAnimator, songBoxProgressBar, shardsAnimatorConfigs);
}
bool ShardsRewardRedemptionView::CanHandle(RewardIdentifier identifier) const {
    ShardsAnimatorConfig config;
    return shardsAnimatorConfigs.TryGetValue(identifier, config) && config.valid;
}
void ShardsRewardRedemptionView::Initialize(const RoadReward& reward, const RewardDefinition& rewardDefinition,
                                            const RewardJourneyConfigs& rewardJourneyConfigs,
                                            RewardJourneyData::JourneyType type, int index) {
    ShardsRewardRedemptionViewBase::Initialize(reward, rewardDefinition, rewardJourneyConfigs, type, index);
    currAnimatorConfig_ = shardsAnimatorConfigs[reward.itemIdentifier];
    shardSpawningAnimator->Initialize(currAnimatorConfig_.showShardBox);
    const auto& parts = commonConfig->shardTypeSpecificConfigs[currAnimatorConfig_.shardType];
    // One shard for each unit of the reward, and each adds 1 on arrival: 3 shards take a bar from
    // 7/10 to 10/10.
    shardSpawner->Initialize(reward.count, *parts.shardTemplate);
    songBoxAnimator->Initialize(*parts.songBoxTemplate);
}

engine::Task<> ShardsRewardRedemptionView::ShowShards() {
    const bool animate = co_await shardSpawningAnimator->Play();
    co_await shardSpawner->Present(animate);
    co_await engine::Seconds(shardsFlyOutDelayMs / 1000.);
}
engine::Task<ShardsRewardRedemptionView::RedemptionResult> ShardsRewardRedemptionView::RunAnimator() {
    // Both run side by side, and the value is that of the redemption.
    const auto redeemed = co_await WhenAll(TryRedeemRoadReward(), {ShowShards()});
    if (!redeemed) co_return RedemptionResult::Failure;
    const BeatmapDifficulty shardType = currAnimatorConfig_.shardType;
    songBoxProgressBar->Initialize(shardType, redeemed->currProgress, 0, redeemed->currRequirement);
    const auto& songs = redeemed->unlockedMusics;
    // Only the first song is shown, even if the list holds more.
    co_await FillSongBox(shardSpawner, songBoxProgressBar, shardType,
                         songs.empty() ? std::nullopt : std::optional(songs.front()), true);
    co_return RedemptionResult::Success;
}

}  // namespace Durazi
