/*
 * Redeems a road reward while its model comes in on a stage. The view picks model and text in
 * Initialize, places an animator for the run in RunAnimator, and lets go of it in DismissAnimator.
 * The outcome it reports is that of the backend, and the model comes in without waiting for it.
 */
#include "game/menus/rewards/simple_reward_view.h"

#include "engine/animation/feedback.h"
#include "engine/ui/text.h"
#include "game/core/localization.h"
#include "game/menus/rewards/reward_stage.h"
#include "game/playerdata/player_data_manager.h"

template struct engine::Registered<Durazi::SimpleRewardRedemptionAnimator>;
template struct engine::Registered<Durazi::SimpleRewardRedemptionView>;

namespace Durazi {

void SimpleRewardRedemptionAnimator::Fields(engine::FieldList& f) {
    FIELDS(f, stage, entryAnimator, dismissAnimator);
}
engine::Task<> SimpleRewardRedemptionAnimator::Play() {
    // The model has to be set by Initialize before this, as it is dereferenced here.
    PlaceOnStage(*model_, *stage);
    return entryAnimator->Play();
}
engine::Task<> SimpleRewardRedemptionAnimator::Dismiss() {
    return dismissAnimator->Play();
}

void SimpleRewardRedemptionView::Fields(engine::FieldList& f) {
    FIELDS(f, description, rewardRedemptionAnimatorTemplate, rewardModelTemplates);
}
bool SimpleRewardRedemptionView::CanHandle(RewardIdentifier identifier) const {
    engine::Asset<engine::Node> model;
    // An entry whose asset is empty counts as no model, so for an identifier accepted here
    // Initialize finds a template.
    return rewardModelTemplates.TryGetValue(identifier, model) && model;
}
void SimpleRewardRedemptionView::Initialize(const RoadReward& reward, const RewardDefinition& rewardDefinition,
                                            const RewardJourneyConfigs&, RewardJourneyData::JourneyType type,
                                            int index) {
    journeyType_ = type;
    blockIndex_ = index;
    rewardModelTemplate_ = rewardModelTemplates[reward.itemIdentifier];
    description->text = TableNameMethods::GetLocalizedString(rewardDefinition.descriptionLocalizationKey);
}

engine::Task<SimpleRewardRedemptionView::RedemptionResult> SimpleRewardRedemptionView::TryRedeemRoadReward() {
    const auto result =
        co_await PlayerDataManager::Instance()->BackendController().RedeemRoadReward(journeyType_, blockIndex_);
    // A reward that brought shards is a failure here, for this view has no box to put them into.
    co_return result && !result->shardRewardResult ? RedemptionResult::Success : RedemptionResult::Failure;
}
engine::Task<SimpleRewardRedemptionView::RedemptionResult> SimpleRewardRedemptionView::RunAnimator() {
    activeAnimator_ = PlaceOnStage(*rewardRedemptionAnimatorTemplate, GetNode());
    activeAnimator_->Initialize(rewardModelTemplate_);
    return WhenAll(TryRedeemRoadReward(), {activeAnimator_->Play()});
}
engine::Task<> SimpleRewardRedemptionView::DismissAnimator() {
    if (!activeAnimator_) co_return;
    co_await activeAnimator_->Dismiss();
    // Makes a second dismissal do nothing.
    activeAnimator_ = nullptr;
}

}  // namespace Durazi
