// Shows any reward that has a model: it comes in on a stage, with a line that says what it is.
#pragma once
#include "game/core/enum_dictionary.h"
#include "game/menus/rewards/reward_redemption_view.h"

namespace engine {
class Text;
}

namespace Durazi {

// Brings one model in and out. Initialize has to come first, as Play places the model it was
// given; Dismiss plays the way out.
class SimpleRewardRedemptionAnimator final : public engine::Component {
public:
    engine::Ref<engine::Node> stage;
    engine::Ref<engine::FeedbackSequence> entryAnimator, dismissAnimator;
    void Fields(engine::FieldList&) override;

    void Initialize(engine::Asset<engine::Node> rewardModelTemplate) { model_ = std::move(rewardModelTemplate); }
    engine::Task<> Play();
    engine::Task<> Dismiss();

private:
    engine::Asset<engine::Node> model_;
};

// CanHandle tells whether a reward has a model here; only then may Initialize and RunAnimator
// follow, in that order.
class SimpleRewardRedemptionView final : public RewardRedemptionViewBase {
public:
    engine::Ref<engine::Text> description;
    engine::Asset<SimpleRewardRedemptionAnimator> rewardRedemptionAnimatorTemplate;
    EnumDictionary<RewardIdentifier, engine::Asset<engine::Node>> rewardModelTemplates;  // not all have one
    void Fields(engine::FieldList&) override;

    bool CanHandle(RewardIdentifier identifier) const override;
    void Initialize(const RoadReward& reward, const RewardDefinition& rewardDefinition, const RewardJourneyConfigs&,
                    RewardJourneyData::JourneyType type, int index) override;

private:
    engine::Task<RedemptionResult> RunAnimator() override;
    engine::Task<> DismissAnimator() override;
    // Succeeds only if the backend answers and the answer holds no shards.
    engine::Task<RedemptionResult> TryRedeemRoadReward();

    engine::Asset<engine::Node> rewardModelTemplate_;
    // Set from RunAnimator until the end of DismissAnimator, null otherwise.
    engine::Ref<SimpleRewardRedemptionAnimator> activeAnimator_;
    // Together with blockIndex_ this tells the backend which reward to redeem.
    RewardJourneyData::JourneyType journeyType_{};
    int blockIndex_ = 0;
};

}  // namespace Durazi
