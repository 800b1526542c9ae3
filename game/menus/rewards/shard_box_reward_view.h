// A box brings shards of two difficulties, and the player chooses which of them to keep.
#pragma once
#include <array>

#include "game/menus/rewards/shards_reward_view.h"

namespace Durazi {

struct ShardChoice {
    BeatmapDifficulty shardType{};
    int currProgress = 0, requirement = 0;  // of its song box
};

class ShardRewardChoicePicker final : public engine::Component {
public:
    engine::Ref<engine::Text> leftCountLabel, rightCountLabel;
    engine::Ref<engine::Node> progressBarContainer;
    engine::Ref<SongBoxProgressBar> leftProgressBar, rightProgressBar;
    engine::Ref<engine::Button> leftButton, rightButton;
    engine::Ref<engine::FeedbackSequence> selectionEntryAnimator, dismissAnimator;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;  // the arrow keys choose as well

    void Initialize(int numShards, const ShardChoice& leftChoice, const ShardChoice& rightChoice);
    engine::Task<int> Run();  // 0: left, 1: right
    const engine::Ref<SongBoxProgressBar>& PickedProgressBar() const {
        return pickedIndex_ == 0 ? leftProgressBar : rightProgressBar;
    }
    engine::Task<> SetUpForSongBoxAnimation();  // only the bar of the choice stays
    engine::Task<> Dismiss();

private:
    void ReportClicked(int index);  // only the first one counts

    int pickedIndex_ = -1;
    engine::TaskSource<int> completionSource_;
};

class ShardBoxRewardRedemptionView final : public ShardsRewardRedemptionViewBase {
public:
    engine::Ref<ShardRewardChoicePicker> choicePicker;
    engine::Ref<ShardSpawningAnimator> shardSpawningAnimator;
    engine::Ref<ShardSpawner> leftShardSpawner, rightShardSpawner;
    engine::Ref<SongBoxAnimator> songBoxAnimator;
    void Fields(engine::FieldList&) override;

    void Initialize(const RoadReward& reward, const RewardDefinition& rewardDefinition,
                    const RewardJourneyConfigs& rewardJourneyConfigs, RewardJourneyData::JourneyType type,
                    int index) override;

private:
    SongBoxAnimator& GetSongBoxAnimator() const override { return *songBoxAnimator; }
    engine::Task<RedemptionResult> RunAnimator() override;
    engine::Task<> DismissAnimator() override;
    engine::Task<> ShowShards();
    engine::Task<> MoveToAnchor(engine::Ref<ShardSpawner> shards, float placeOnScreen);

    std::array<ShardChoice, 2> choices_;
};

}  // namespace Durazi
