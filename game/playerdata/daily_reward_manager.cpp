#include "game/playerdata/daily_reward_manager.h"

#include "engine/base/clock.h"
#include "game/content/config/game_configs_manager.h"
#include "game/core/localization.h"
#include "game/playerdata/records/grade_texts.h"

template struct engine::Registered<Durazi::DailyRewardManager>;

namespace Durazi {

static int64_t Now() {
    return engine::CurrentClock().LocalTicks();
}
static bool IsSameDay(int64_t a, int64_t b) {
    return a / engine::Clock::ticksPerDay == b / engine::Clock::ticksPerDay;
}

void DailyRewardManager::Fields(engine::FieldList& f) {
    FIELDS(f, playerDataManager);
}
void DailyRewardManager::OnCreate() {
    Singleton::OnCreate();
    lastCheckedTimeForDateChange_ = Now();
    playerDataManager->DailyRewardGenerationDone.Add(*this, [this](auto result) {
        initDailyRewardGenerationIsDone_ = true;
        if (!result.succeed) return;
        lastSucceedTime_ = Now();
        engine::LogInfo("DailyRewardGeneration is done at {0}", UDateTime{lastSucceedTime_}.dateTime());
    });
}

bool DailyRewardManager::NeedsNewMissions(int64_t now) const {
    using enum BackendController::ConnectionState;
    constexpr int64_t pause = dailyRewardGenerationRetryPeriodInSeconds * engine::Clock::ticksPerSecond;
    return !IsSameDay(now, lastSucceedTime_) && initDailyRewardGenerationIsDone_ &&
           playerDataManager->BackendController().connectionStateProperty.Get() == Connected &&
           now >= lastRequestTime_ + pause && !dailyRewardGenerationInProgress_;
}
void DailyRewardManager::OnUpdate() {
    const int64_t now = Now();
    if (!IsSameDay(now, lastCheckedTimeForDateChange_)) {
        playerDataManager->CleanUpExpiredProfileData();  // before pages ask what was done for the new missions
        lastCheckedTimeForDateChange_ = now;
    }
    if (NeedsNewMissions(now)) {
        lastRequestTime_ = now;
        UpdateDailyRewardGeneration(false).Forget();
    }
}
engine::Task<> DailyRewardManager::UpdateDailyRewardGeneration(bool forceUpdate) {
    dailyRewardGenerationInProgress_ = true;
    engine::LogInfo("Request DailyRewardGeneration...");
    co_await playerDataManager->BackendController().PerformDailyRewardGeneration(forceUpdate);
    dailyRewardGenerationInProgress_ = false;
}

bool DailyRewardHelper::IsCalorieBasedReward(DailyRewardItemType type) {
    return type <= DailyRewardItemType::Burn50KCal;
}
int DailyRewardHelper::CalorieGoal(DailyRewardItemType type) {
    static constexpr int goals[] = {10, 25, 50};
    if (size_t(type) >= std::size(goals)) throw std::runtime_error("Unexpected call of calorie goal");
    return goals[size_t(type)];
}

// ---- one mission on its page

DailyRewardItemDataSource::DailyRewardItemDataSource(DailyRewardItem shown, engine::Stream<bool> claimed)
    : item(std::move(shown)) {
    ForEach(*this, std::move(claimed), [this](bool isClaimed) {
        claimed_ = isClaimed;
        DataUpdated.Raise();
    }).Forget();
}
engine::Asset<engine::Texture> DailyRewardItemDataSource::RewardImage() const {
    const auto& rewards = GameConfigsManager::Instance()->rewardConfig;
    if (!rewards || item.simpleReward.rewardType != SimpleRewardType::Gems) return nullptr;
    const auto& gems = rewards->rewardDefinitions[RewardIdentifier::Gem];
    return gems ? gems->GetSprite(item.simpleReward.GemsCount(), false) : nullptr;
}

CalorieGoalDailyRewardItemDataSource::CalorieGoalDailyRewardItemDataSource(DailyRewardItem shown,
                                                                           const engine::Property<float>& todayCalories,
                                                                           engine::Stream<bool> claimed)
    : DailyRewardItemDataSource(std::move(shown), std::move(claimed)) {
    ForEach(*this, todayCalories.Values(), [this](float calories) {
        todayCalorie_ = calories;
        DataUpdated.Raise();
    }).Forget();
}
float CalorieGoalDailyRewardItemDataSource::GetProgress() const {
    return std::min(todayCalorie_ / float(item.mission.x), 1.f);
}
std::string CalorieGoalDailyRewardItemDataSource::Line1Text() const {
    return TableNameMethods::GetLocalizedString("daily_reward_item_burn_kcal", item.mission.x);
}
std::string CalorieGoalDailyRewardItemDataSource::Line2Text() const {
    return engine::Format("{0} / {1}", int(std::min(todayCalorie_, float(item.mission.x))), item.mission.x);
}

CountBasedDailyRewardItemDataSource::CountBasedDailyRewardItemDataSource(DailyRewardItem shown, int count,
                                                                         engine::Stream<bool> claimed)
    : DailyRewardItemDataSource(std::move(shown), std::move(claimed)), count_(count) {}

bool CountBasedDailyRewardItemDataSource::HasGoal() const {
    if (item.mission.nTimes == 0) engine::LogWarning("Unexpected mission with NTimes=0");
    return item.mission.nTimes != 0;
}
float CountBasedDailyRewardItemDataSource::GetProgress() const {
    return HasGoal() ? float(count_) / float(item.mission.nTimes) : 0;
}
bool CountBasedDailyRewardItemDataSource::IsDone() const {
    return HasGoal() && count_ >= item.mission.nTimes;
}
std::string CountBasedDailyRewardItemDataSource::Line2Text() const {
    return HasGoal() ? engine::Format("{0} / {1}", count_, item.mission.nTimes) : "";
}
std::string CountBasedDailyRewardItemDataSource::Line1Text() const {
    using enum DailyMissionType;
    const int x = item.mission.x, times = item.mission.nTimes;
    const char* inARow = item.mission.consecutively ? "_consec" : "";
    auto text = [](std::string key, const auto&... arguments) {
        return TableNameMethods::GetLocalizedString("daily_reward_item_" + key, arguments...);
    };
    switch (item.mission.type) {
        case BurnXKCalInTotal:
            return "";
        case BurnXKCalForNTimes:
            return text(std::string("burn_x_kcal_n_times") + inARow, x, times);
        case APForNTimes:
            return text(std::string("ap_n_times") + inARow, times);
        case FCForNTimes:
            return text(std::string("fc_n_times") + inARow, times);
        case GradeXForNTimes:
            return text(std::string("grade_x_n_times") + inARow,
                        GameStatsExtensions::ToDisplayPlusSignString(GameStatsGrade(x)), times);
        case MissLessThanXForNTimes:
            return text(std::string("miss_less_than_x_n_times") + inARow, x, times);
        case ComboMoreThanX100ForNTimes:
            return text(std::string("combo_x100_n_times") + inARow, x * 100, times);
        case PlayCatchForNTimes:
            return text("play_catch_n_times", times);
        case PlaySlashForNTimes:
            return text("play_slash_n_times", times);
        case PlaySongForNTimes:
            return text("play_song_n_times", times);
    }
    throw std::out_of_range("type");
}

}  // namespace Durazi
