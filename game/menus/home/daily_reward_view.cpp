#include "game/menus/home/daily_reward_view.h"

#include "engine/animation/feedback.h"
#include "engine/graphics/camera.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/shape.h"
#include "engine/ui/text.h"
#include "game/content/config/game_configs_manager.h"
#include "game/core/localization.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"
#include "game/menus/home/mode_selection_stage.h"
#include "game/menus/rewards/reward_redemption_view.h"
#include "game/playerdata/analytics_events.h"
#include "game/shell/failure_dialog.h"
#include "game/shell/loading_view.h"
#include "game/shell/view_key_responders.h"
#include "game/shell/view_manager.h"
#include "game/ui/navigation/button_key_responders.h"
#include "game/ui/navigation/group_key_responder.h"
#include "game/ui/navigation/keyboard_navigation_controller.h"

template struct engine::Registered<Durazi::DailyRewardItemView>;
template struct engine::Registered<Durazi::DailyRewardView>;

namespace Durazi {

using JourneyType = RewardJourneyData::JourneyType;

// The page keeps its width on narrow screens, so the camera shows more above and below there, not less at the sides.
class DailyRewardStageCamera final : public engine::Camera {
public:
    void OnUpdate() override {
        const engine::vec2 size = TargetSize();
        const float height = 9 / 16.f * size.x / size.y;  // of a usual screen's, for the same width
        fieldOfView = glm::degrees(2 * glm::atan(glm::tan(glm::radians(angle_) / 2) / glm::min(height, 1.f)));
    }

private:
    void OnCreate() override { angle_ = fieldOfView; }
    float angle_ = 0;
};

static BackendController& Account() {
    return PlayerDataManager::Instance()->BackendController();
}
static const std::vector<DailyRewardItem>& Missions() {
    return Account().rewardJourneyDataProperty.Get()->dailyRewardConfig.dailyRewardItems;
}

// ---- one mission

void DailyRewardItemView::Fields(engine::FieldList& f) {
    KeyResponder::Fields(f);
    FIELDS(f, progressCircle, doneMark, checkmark, rewardImage, itemTitleLine1, itemTitleLine2, claimText,
           claimTextCanvasGroup, claimBackground, claimButton);
}
void DailyRewardItemView::OnCreate() {
    KeyResponder::OnCreate();
    claimButton->clicked.Add(*this, [this] { ClaimClicked.Raise(*this); });
}
void DailyRewardItemView::HandleEnter() {
    if (claimButton->interactable) ClaimClicked.Raise(*this);
}

void DailyRewardItemView::Initialize(int aRewardIndex, std::unique_ptr<DailyRewardItemDataSource> aDataSource) {
    rewardIndex_ = aRewardIndex;
    dataSource_ = std::move(aDataSource);
    dataSource_->DataUpdated.Add(*this, [this] { RefreshAll(); });
    RefreshAll();
}
void DailyRewardItemView::RefreshAll() {
    const bool isDone = dataSource_->IsDone(), isClaimed = dataSource_->HasClaimed();
    progressCircle->fillAmount = std::clamp(dataSource_->GetProgress(), 0.f, 1.f);
    doneMark->SetActive(isDone);
    itemTitleLine1->text = dataSource_->Line1Text();
    itemTitleLine2->text = dataSource_->Line2Text();
    rewardImage->sprite = dataSource_->RewardImage();
    rewardImage->color = engine::vec4(1, 1, 1, isClaimed ? .5f : 1);

    claimText->text = TableNameMethods::GetLocalizedString(isClaimed ? "daily_reward_claimed" : "daily_reward_claim");
    claimTextCanvasGroup->alpha = CanBeClaimed() ? 1 : .5f;
    checkmark->SetActive(isClaimed);
    claimBackground->GetNode().SetActive(!isClaimed);
    claimBackground->color = isDone ? engine::vec4(1, 0, .4f, 1) : engine::vec4(1, 1, 1, .2f);
    claimButton->interactable = CanBeClaimed();
}

// ---- the page

void DailyRewardView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, readyAnimator, itemViewTemplate, itemSeparatorTemplate, itemsContainer, redemptionViewCollection,
           serverLoadingVeil, mainResponder, contentResponder, itemsResponder, stage);
}
void DailyRewardView::OnCreate() {
    SimpleCanvasView::OnCreate();
    serverLoadingVeil->RetryRequested.Add(*this, [this] { Reload().Forget(); });
}
void DailyRewardView::Initialize() {
    rewardConfig_ = GameConfigsManager::Instance()->rewardConfig;
    // A new day has other missions, and what yesterday's have earned is gone.
    PlayerDataManager::Instance()->DailyRewardGenerationDone.Add(*this, [this](auto result) {
        if (result.succeed && !itemViews_.empty()) ShowMissions();
    });
    stage->SetAvatar(PlayerDataManager::Instance()->avatarType.Get());
    Reload().Forget();
}

engine::Task<> DailyRewardView::Reload() {
    using enum ServerLoadingVeil::State;
    serverLoadingVeil->SetState(Loading);
    rewardJourneyConfigs_ = co_await ServerLoadingVeil::WaitForRewardJourneyConfig(*this);
    if (!rewardJourneyConfigs_) co_return serverLoadingVeil->SetState(Error);
    while (Missions().empty()) co_await engine::NextFrame();
    serverLoadingVeil->SetState(Hidden);
    ShowMissions();
}

void DailyRewardView::ShowMissions() {
    for (auto& child : itemsContainer->Children()) child->Destroy();
    itemViews_.clear();
    std::vector<engine::Ref<Responder>> rows;
    for (int i = 0; auto& mission : Missions()) {
        DailyRewardItemView& item = Instantiate(*itemViewTemplate, *itemsContainer);
        item.Initialize(i, MakeDataSource(mission, i));
        item.ClaimClicked.Add(*this, [this](auto& clicked) { Claim(clicked).Forget(); });
        itemViews_.push_back(item);
        rows.push_back(item);
        Instantiate(*itemSeparatorTemplate, *itemsContainer);
        ++i;
    }
    mainResponder->SetDelegateKeyResponder(nullptr);  // so that the new rows take part
    itemsResponder->ReinitializeResponders(std::move(rows));
    const auto waiting = FirstThatWaits();
    itemsResponder->SetInitialActiveIndex(waiting ? waiting->RewardIndex() : 0);
    mainResponder->SetDelegateKeyResponder(contentResponder);
    readyAnimator->Play().Forget();
}

std::unique_ptr<DailyRewardItemDataSource> DailyRewardView::MakeDataSource(const DailyRewardItem& mission,
                                                                           int index) const {
    const PlayerDataManager& player = *PlayerDataManager::Instance();
    auto claimed = engine::SelectManyWithSourcePriority(
        Account().rewardJourneyDataProperty.Values(),
        [index](auto& journey) { return journey->redeemedDailyRewardBlocks.GetEnumerable(index); });
    if (DailyMissionTypeExtensions::IsCountBased(mission.mission.type))
        return std::make_unique<CountBasedDailyRewardItemDataSource>(
            mission, player.ProfileData()->GetNCountForMission(index), std::move(claimed));
    return std::make_unique<CalorieGoalDailyRewardItemDataSource>(mission, player.playerTodayCaloriesCount,
                                                                  std::move(claimed));
}

// ---- claims

engine::Ref<DailyRewardItemView> DailyRewardView::FirstThatWaits() const {
    const auto found = std::ranges::find_if(itemViews_, [](auto& item) { return item->CanBeClaimed(); });
    return found == itemViews_.end() ? nullptr : *found;
}

// Enter belongs to the row with the focus. What that has no use for gets the first reward that waits.
void DailyRewardView::OnLateUpdate() {
    using Halix::KeyboardNavigation::WentDown;
    if (!IsActive() || !(WentDown(engine::Key::Enter) || WentDown(engine::Key::KeypadEnter))) return;
    if (const auto waiting = FirstThatWaits()) Claim(waiting).Forget();
}

// The presentation covers the page at once, so a second click finds it inactive.
engine::Task<> DailyRewardView::Claim(engine::Ref<DailyRewardItemView> item) {
    if (!IsActive()) co_return;
    VibrationManager::OnButtonClick();
    SfxManager::Instance()->PlayGeneralClick();
    auto& player = *PlayerDataManager::Instance();
    if (!player.HasInternetConnectivity()) co_return co_await Manager()->ShowOfflineUnavailableDialog();
    const DailyRewardItem& mission = item->DataSource().item;
    player.IncreaseDailyRewardRedemptionCount();
    AnalyticsManagerDailyReward::TrackDailyRewardRedeem(mission);
    if (!co_await PresentReward(item->RewardIndex(), mission.simpleReward))
        co_return co_await ShowFailureDialog(*Manager(), "dialog_unable_to_redeem_reward_message");
    if (const auto next = FirstThatWaits()) LeadFocusTo(*next);
}
engine::Task<bool> DailyRewardView::PresentReward(int rewardIndex, SimpleReward reward) {
    const auto presentation =
        RewardRedemptionViewCollection::Choose(redemptionViewCollection->rewardRedemptionViews, RewardIdentifier::Gem);
    if (!presentation)
        co_return (co_await Account().RedeemRoadReward(JourneyType::DailyReward, rewardIndex)).has_value();
    RewardRedemptionViewBase& view = Instantiate(*presentation, Manager()->GetNode());
    view.Initialize({RewardIdentifier::Gem, reward.GemsCount()},
                    *rewardConfig_->rewardDefinitions[RewardIdentifier::Gem], *rewardJourneyConfigs_,
                    JourneyType::DailyReward, rewardIndex);
    co_return co_await view.PresentWithManager(Manager()) == RewardRedemptionViewBase::RedemptionResult::Success;
}

}  // namespace Durazi

template struct engine::Registered<Durazi::DailyRewardStageCamera>;
