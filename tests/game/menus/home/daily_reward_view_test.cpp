// Today's missions, as their templates make them.
#include "game/menus/home/daily_reward_view.h"

#include "engine/base/clock.h"
#include "engine/input/input.h"
#include "engine/ui/button.h"
#include "game/menus/rewards/reward_redemption_view.h"
#include "game/playerdata/records/player_preference.h"
#include "tests/game/shell/view_stack.h"

using namespace Durazi;
using engine::Key;

namespace {

// One minute in clock ticks, the unit in which the tests place themselves just before or after
// midnight.
constexpr int64_t minute = 60 * engine::Clock::ticksPerSecond;

// A base listed before ViewStack, so the clock already has its time when ViewStack and the player
// data are built. Days count from 0, so 739001 days less one minute is the last minute of day
// 739000.
struct LateEvening {
    engine::ManualClock clock;
    LateEvening() { clock.utcTicks = 739'001 * engine::Clock::ticksPerDay - minute; }
};
struct DailyRewards : LateEvening, ViewStack {
    PlayerDataManager& player = *PlayerDataManager::Instance();
    DailyRewardView* page = nullptr;

    // Raises the mission's counter one by one until it reaches the nTimes of today's
    // configuration. The index is the mission's place in dailyRewardItems, and one outside the
    // list throws.
    void Finish(int mission) {
        const auto& missions = player.BackendController().rewardJourneyDataProperty.Get()->dailyRewardConfig;
        for (int i = 0; i < missions.dailyRewardItems.at(size_t(mission)).mission.nTimes; ++i)
            player.IncreaseDailyMissionCount(mission);
    }
    void Open() {
        page = &Instantiate(*library.Load<DailyRewardView>("menus/home/daily_rewards"), root);
        page->Initialize();
        manager->PushView(*page).Forget();
        Run(2);
    }
    std::vector<DailyRewardItemView*> Rows() { return page->GetNode().GetInTree<DailyRewardItemView>(); }
    // One sign for each row from top to bottom: x is claimed, ! waits to be claimed, - is neither.
    // Claimed is asked first, so a row that says both shows x.
    std::string Claimed() {
        std::string marks;
        for (auto* row : Rows()) marks += row->DataSource().HasClaimed() ? 'x' : row->CanBeClaimed() ? '!' : '-';
        return marks;
    }
    void Press(Key key) {
        engine::Inputs().Press(key);
        engine::Inputs().Release(key);
        Run(.5);
    }
    int Claims() { return player.PlayerPreference().appState.dailyRewardRedemptionCount; }
};

}  // namespace

TEST_F(DailyRewards, EachPressAndClickClaimsOnce) {
    Run(1);
    for (int mission : {1, 2, 3}) Finish(mission);
    Open();
    ASSERT_EQ(Claimed(), "-!!!");
    // The redemption page must be on top as soon as act returns, and must have gone by itself ten
    // seconds later.
    const auto claim = [this](const char* then, auto act) {
        act();
        EXPECT_EQ(manager->TopViewIdentifier(), ViewIdentifier::RewardRedemption);
        Run(10);
        EXPECT_EQ(Claimed(), then);
        EXPECT_EQ(manager->TopViewIdentifier(), ViewIdentifier::DailyReward);
    };
    EXPECT_FALSE(Rows()[0]->Focused()) << "there is nothing to claim";
    Press(Key::Down);
    claim("-!x!", [&] { Press(Key::Enter); });
    EXPECT_TRUE(Rows()[1]->Focused());
    Press(Key::Up);
    claim("-xx!", [&] { Press(Key::Enter); });  // nothing there: the first one that waits
    // Two clicks with no frame between them: the second comes before the page can react to the
    // first, yet the three claims below count only one for this row.
    claim("-xxx", [&] {
        for (int i = 0; i < 2; ++i) Rows()[3]->claimButton->clicked.Raise();
        Run(.1);
    });
    // With no row left to claim, Enter must neither add a claim nor a coin.
    Press(Key::Enter);
    EXPECT_EQ(Claims(), 3);
    EXPECT_EQ(player.playerCoinCount.Get(), 3);
}

TEST_F(DailyRewards, ANewDayHasOtherMissionsAlsoOnAnOpenPage) {
    Run(1);
    Finish(1);
    Open();
    ASSERT_EQ(Claimed(), "-!--");
    // From one minute before midnight to one minute after it. The progress of mission 1 belongs to
    // the old day, so its row falls back to - while the page stays open.
    clock.utcTicks += 2 * minute;
    Run(1);
    EXPECT_EQ(Claimed(), "----");
    Press(Key::Enter);
    EXPECT_EQ(manager->TopViewIdentifier(), ViewIdentifier::DailyReward);
    EXPECT_EQ(Claims(), 0);
}
