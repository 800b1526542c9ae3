#include "game/menus/home/daily_reward_view.h"

#include "game/core/localization.h"
#include "game/playerdata/player_data_manager.h"
#include "game/shell/view_manager.h"

template struct engine::Registered<Durazi::DailyRewardView>;

namespace Durazi {

using JourneyType = RewardJourneyData::JourneyType;

void DailyRewardView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, list);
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
    const auto reward = player.BackendController().RedeemRoadReward(JourneyType::DailyReward, mission);
    if (!co_await reward) co_await Manager()->ShowGeneralFailureDialog();
}

}  // namespace Durazi
