// What the bar above the menus tells of the player.
#include "game/shell/main_top_bar.h"

#include "game/playerdata/player_data_manager.h"

using namespace Durazi;

TEST(MiniProfile, WritesRatingsInTwoSizes) {
    EXPECT_EQ(MiniProfile::RatingText(0), "<size=9>0<size=7>.00");
    EXPECT_EQ(MiniProfile::RatingText(1234), "<size=9>6<size=7>.17");
    EXPECT_EQ(MiniProfile::RatingText(1999), "<size=9>9<size=7>.99");
}

TEST(MiniProfile, TellsOfRewardsThatAreOfUse) {
    RewardJourneyConfigs configs;
    configs.expPathConfig.blocks = {
        {.expCount = 0, .blockId = 10},
        {.expCount = 60, .blockId = 0, .standardReward = {SimpleRewardType::Gems, "gems10"}},
        {.expCount = 150, .blockId = 1, .premiumReward = {SimpleRewardType::Song, "copper-fox"}}};
    RewardJourneyData data;
    BeatmapUnlockData unlocks;
    const auto isClaimable = [&](int experience) {
        return MiniProfile::IsAnyRewardClaimable(configs, data, unlocks, experience);
    };
    EXPECT_FALSE(isClaimable(59));
    EXPECT_TRUE(isClaimable(60));
    data.redeemedExpPathStandardBlocks.Add(0);
    EXPECT_FALSE(isClaimable(149));
    EXPECT_TRUE(isClaimable(150));
    unlocks.AddUnlockedSong("copper-fox");  // bought before
    EXPECT_FALSE(isClaimable(150));
}
