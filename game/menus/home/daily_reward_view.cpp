#include "game/menus/home/daily_reward_view.h"

#include "game/content/config/game_configs_manager.h"
#include "game/core/localization.h"
#include "game/menus/progression/reward_redemption_view.h"
#include "game/playerdata/analytics_events.h"
#include "game/playerdata/player_data_manager.h"
#include "game/shell/view_manager.h"

template struct engine::Registered<Durazi::DailyRewardView>;

namespace Durazi {

using JourneyType = RewardJourneyData::JourneyType;

void DailyRewardView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, list, redemptionViewCollection);
}

void DailyRewardView::Initialize() {
    auto& account = PlayerDataManager::Instance()->BackendController();
    engine::ForEach(*this, account.rewardJourneyDataProperty.Changes(), [this](auto&) { ShowMissions(); }).Forget();
    ShowMissions();
}

void DailyRewardView::ShowMissions() {
    auto& player = *PlayerDataManager::Instance();
    auto& journey = *player.BackendController().rewardJourneyDataProperty.Get();
    std::vector<ListPage::Row> rows;
    missions_.clear();
    for (int i = 0; auto& mission : journey.dailyRewardConfig.dailyRewardItems) {
        auto claimed = journey.redeemedDailyRewardBlocks.GetEnumerable(i);
        if (DailyMissionTypeExtensions::IsCountBased(mission.mission.type))
            missions_.push_back(std::make_unique<CountBasedDailyRewardItemDataSource>(
                mission, player.ProfileData()->GetNCountForMission(i), std::move(claimed)));
        else
            missions_.push_back(std::make_unique<CalorieGoalDailyRewardItemDataSource>(
                mission, player.playerTodayCaloriesCount, std::move(claimed)));
        DailyRewardItemDataSource& shown = *missions_.back();
        shown.DataUpdated.Add(*this, [this] { list->Refresh(); });
        rows.push_back({.content =
                            [&shown] {
                                const char* action = shown.HasClaimed() ? "daily_reward_claimed" : "daily_reward_claim";
                                return ListPageRow::Content{.picture = shown.RewardImage(),
                                                            .title = shown.Line1Text(),
                                                            .detail = shown.Line2Text(),
                                                            .action = TableNameMethods::GetLocalizedString(action),
                                                            .isOpen = shown.IsDone() && !shown.HasClaimed()};
                            },
                        .press = [this, i] { return Claim(i); }});
        ++i;
    }
    list->SetRows(std::move(rows));
}

engine::Task<> DailyRewardView::Claim(int mission) {
    auto& player = *PlayerDataManager::Instance();
    if (!player.HasInternetConnectivity()) co_return co_await Manager()->ShowOfflineUnavailableDialog();
    player.IncreaseDailyRewardRedemptionCount();
    const auto& missions = player.BackendController().rewardJourneyDataProperty.Get()->dailyRewardConfig;
    AnalyticsManagerDailyReward::TrackDailyRewardRedeem(missions.dailyRewardItems.at(size_t(mission)));
    if (!co_await PresentReward(mission)) co_await Manager()->ShowGeneralFailureDialog();
}
engine::Task<bool> DailyRewardView::PresentReward(int mission) {
    using enum RewardRedemptionViewBase::RedemptionResult;
    auto& account = PlayerDataManager::Instance()->BackendController();
    const auto presentation =
        RewardRedemptionViewCollection::Choose(redemptionViewCollection->rewardRedemptionViews, RewardIdentifier::Gem);
    if (!presentation) co_return (co_await account.RedeemRoadReward(JourneyType::DailyReward, mission)).has_value();
    const auto& missions = account.rewardJourneyDataProperty.Get()->dailyRewardConfig.dailyRewardItems;
    const RoadReward gems{RewardIdentifier::Gem, missions[size_t(mission)].simpleReward.GemsCount()};
    RewardRedemptionViewBase& view = Instantiate(*presentation, Manager()->GetNode());
    view.Initialize(gems, *GameConfigsManager::Instance()->rewardConfig->rewardDefinitions[RewardIdentifier::Gem],
                    *account.rewardJourneyConfigsProperty.Get(), JourneyType::DailyReward, mission);
    co_return co_await view.PresentWithManager(Manager()) == Success;
}

}  // namespace Durazi
