// Shards fly into the song box of their difficulty. When they fill it, it opens.
#pragma once
#include "game/menus/rewards/song_box_reward_view.h"

namespace Durazi {

class ShardSpawner;
class ShardSpawningAnimator;
class SongBoxProgressBar;

class ShardsRewardRedemptionViewBase : public SongBoxRewardRedemptionViewBase {
public:
    void Initialize(const RoadReward&, const RewardDefinition&, const RewardJourneyConfigs&,
                    RewardJourneyData::JourneyType type, int index) override;

protected:
    struct ShardRedemptionResult {
        std::vector<WonSong> unlockedMusics;
        int currProgress = 0, currRequirement = 0;  // of the box, before these shards came
    };
    static constexpr int shardsFlyOutDelayMs = 1000, songBoxPresentDelayMs = 1050;
    engine::Task<std::optional<ShardRedemptionResult>> TryRedeemRoadReward();
    // The shards fly into the box while that comes in; then it opens, if there is a song in it.
    engine::Task<> FillSongBox(engine::Ref<ShardSpawner> shards, engine::Ref<SongBoxProgressBar> bar,
                               BeatmapDifficulty shardType, std::optional<WonSong> unlockedSong, bool showsBar);

private:
    engine::Task<> RunSongBoxAnimation(engine::Ref<SongBoxProgressBar> arrivingBar, bool open);

    RewardJourneyData::JourneyType journeyType_{};
    int blockIndex_ = 0;
};

class ShardsRewardRedemptionView final : public ShardsRewardRedemptionViewBase {
public:
    struct ShardsAnimatorConfig {
        bool valid = false;         // this reward is shards
        bool showShardBox = false;  // that a box brings
        BeatmapDifficulty shardType{};
        void Fields(engine::FieldList& f) { FIELDS(f, valid, showShardBox, shardType); }
    };
    engine::Ref<ShardSpawningAnimator> shardSpawningAnimator;
    engine::Ref<ShardSpawner> shardSpawner;
    engine::Ref<SongBoxAnimator> songBoxAnimator;
    engine::Ref<SongBoxProgressBar> songBoxProgressBar;
    EnumDictionary<RewardIdentifier, ShardsAnimatorConfig> shardsAnimatorConfigs;
    void Fields(engine::FieldList&) override;

    bool CanHandle(RewardIdentifier identifier) const override;
    void Initialize(const RoadReward& reward, const RewardDefinition& rewardDefinition,
                    const RewardJourneyConfigs& rewardJourneyConfigs, RewardJourneyData::JourneyType type,
                    int index) override;

private:
    SongBoxAnimator& GetSongBoxAnimator() const override { return *songBoxAnimator; }
    engine::Task<RedemptionResult> RunAnimator() override;
    engine::Task<> ShowShards();

    ShardsAnimatorConfig currAnimatorConfig_;
};

}  // namespace Durazi
