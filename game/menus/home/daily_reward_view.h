// Today's missions, how far the player has come with each, and the gems that they earn.
#pragma once
#include "game/playerdata/daily_reward_manager.h"
#include "game/shell/view.h"
#include "game/ui/navigation/key_responder.h"

namespace engine {
class Button;
class CanvasGroup;
class Fillable;
class Image;
class Shape;
class Text;
}  // namespace engine
namespace Halix::KeyboardNavigation {
class GroupKeyResponder;
class ProxyKeyResponder;
}  // namespace Halix::KeyboardNavigation

namespace Durazi {

class ModeSelectionV2CharacterController;
class RewardConfig;
class RewardRedemptionViewCollection;
class ServerLoadingVeil;

class DailyRewardItemView final : public Halix::KeyboardNavigation::KeyResponder {
    using NavigationResult = Halix::KeyboardNavigation::NavigationResult;

public:
    engine::Ref<engine::Fillable> progressCircle;
    engine::Ref<engine::Node> doneMark, checkmark;  // the second one when it is claimed
    engine::Ref<engine::Image> rewardImage;
    engine::Ref<engine::Text> itemTitleLine1, itemTitleLine2, claimText;
    engine::Ref<engine::CanvasGroup> claimTextCanvasGroup;
    engine::Ref<engine::Shape> claimBackground;
    engine::Ref<engine::Button> claimButton;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void Initialize(int aRewardIndex, std::unique_ptr<DailyRewardItemDataSource> aDataSource);
    int RewardIndex() const { return rewardIndex_; }  // the mission's place among today's
    const DailyRewardItemDataSource& DataSource() const { return *dataSource_; }
    bool CanBeClaimed() const { return dataSource_->IsDone() && !dataSource_->HasClaimed(); }
    engine::Event<engine::Ref<DailyRewardItemView>> ClaimClicked;

    NavigationResult HandleNavigation(Halix::KeyboardNavigation::NavigationKey key) override { return key; }
    void HandleEnter() override;
    void HandleBack() override {}

private:
    void RefreshAll();
    int rewardIndex_ = 0;
    std::unique_ptr<DailyRewardItemDataSource> dataSource_;
};

class DailyRewardView final : public SimpleCanvasView {
public:
    engine::Ref<engine::FeedbackSequence> readyAnimator;
    engine::Asset<DailyRewardItemView> itemViewTemplate;
    engine::Asset<engine::Node> itemSeparatorTemplate;  // below each of them
    engine::Ref<engine::Node> itemsContainer;
    engine::Asset<RewardRedemptionViewCollection> redemptionViewCollection;
    engine::Ref<ServerLoadingVeil> serverLoadingVeil;
    engine::Ref<Halix::KeyboardNavigation::ProxyKeyResponder> mainResponder;  // has the content once that is there
    engine::Ref<Responder> contentResponder;
    engine::Ref<Halix::KeyboardNavigation::GroupKeyResponder> itemsResponder;
    engine::Ref<ModeSelectionV2CharacterController> stage;  // the player's character beside the list
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnLateUpdate() override;

    void Initialize();

    ViewIdentifier Identifier() const override { return ViewIdentifier::DailyReward; }
    ControlConfig Controls() const override { return ControlConfig::Back; }
    Durazi::AudioChannelIndexer AudioChannelIndexer() override { return channelIndexer_; }

private:
    engine::Task<> Reload();
    void ShowMissions();
    std::unique_ptr<DailyRewardItemDataSource> MakeDataSource(const DailyRewardItem& mission, int index) const;
    engine::Ref<DailyRewardItemView> FirstThatWaits() const;  // to be claimed; null: none does
    engine::Task<> Claim(engine::Ref<DailyRewardItemView> item);
    engine::Task<bool> PresentReward(int rewardIndex, SimpleReward reward);  // false: it could not be redeemed

    std::vector<engine::Ref<DailyRewardItemView>> itemViews_;
    engine::Asset<RewardConfig> rewardConfig_;
    std::shared_ptr<const RewardJourneyConfigs> rewardJourneyConfigs_;
    const std::shared_ptr<const engine::Property<int>> channelIndexer_ = std::make_shared<engine::Property<int>>(1);
};

}  // namespace Durazi
