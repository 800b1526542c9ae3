// The reward economy: what designers set for everybody, and how far one player has come.
#pragma once
#include "game/playerdata/records/best_records.h"
#include "game/playerdata/records/daily_missions.h"
#include "game/playerdata/records/song_boxes.h"

namespace Durazi {

// Earned by the player's stars.
struct StarRoadConfig {
    struct RewardBlockConfig {
        int starCount = 0;
        RoadReward reward;
        void Fields(engine::FieldList& f) { f("s", starCount)("r", reward); }
    };
    std::vector<RewardBlockConfig> standardBlocks, bonusBlocks;  // by stars

    int CountEligibleStandardBlocks(int starCount) const;
    int CountEligibleBonusBlocks(int starCount) const;
    int FindStandardBlockIndex(int starCount) const;  // of the block with exactly so many stars, or -1
    int FindBonusBlockIndex(int starCount) const;
    std::optional<RoadReward> ResolveStandardReward(int blockIndex) const;
    std::optional<RoadReward> ResolveBonusReward(int blockIndex) const;
    void Fields(engine::FieldList& f) { f("s", standardBlocks)("b", bonusBlocks); }
};

// Levels to climb with experience. See backend/exp_path.h for the rules.
struct ExpPathConfig {
    struct BlockConfig {
        int expCount = 0;            // the level is reached with so much experience
        int blockId = 0;             // its place in the sets of redeemed blocks
        int cumulativeGemCount = 0;  // the price of skipping from the start of the path to here
        SimpleReward standardReward{}, premiumReward{};
        void Fields(engine::FieldList& f) {
            f("e", expCount)("i", blockId)("c", cumulativeGemCount)("s", standardReward)("p", premiumReward);
        }
    };
    struct GemExpConversion {  // experience is sold in whole units
        int gemPrice = 0, experienceCount = 0;
        int GetRequiredGems(int experience) const;
        void Fields(engine::FieldList& f) { f("g", gemPrice)("x", experienceCount); }
    };
    struct SkipPrice {
        int currentLevel = -1;  // -1 before the first one
        int targetExperience = 0;
        int gems = 0;
    };
    std::vector<BlockConfig> blocks;  // by experience
    GemExpConversion conversion;

    int CountEligibleBlocks(int experience) const;
    int FindBlockIndex(int experience) const;  // of the level with exactly this experience, or -1
    SkipPrice CalculateRequiredGems(int playerExperience, int targetLevel) const;  // of a level that isn't reached yet
    void Fields(engine::FieldList& f) { f("b", blocks)("c", conversion); }
};

// One player's progress.
struct RewardJourneyData {
    static constexpr const char* dataKey = "rewardJourneyData";
    enum class JourneyType { StarStandard, StarBonus, DailyReward };
    enum class ExpPathType { Standard, Premium };

    SongBoxUnlockProgresses songBoxUnlockProgresses;
    DailyRewardConfig dailyRewardConfig;
    // These come last: whoever watches one finds the rest up to date when all is assigned.
    BitVector redeemedStarStandardBlocks, redeemedStarBonusBlocks, redeemedDailyRewardBlocks;  // by place in the list
    BitVector redeemedExpPathStandardBlocks, redeemedExpPathPremiumBlocks;                     // by block id

    bool CheckAndMarkRedeemed(JourneyType journeyType, int index);  // false: it was redeemed before
    bool CheckAndMarkRedeemed(ExpPathType pathType, int blockId);
    void RefreshDailyRewardIfNeeded(int64_t currentTime, const DailyRewardGenerationConfig& config, bool forceUpdate) {
        dailyRewardConfig.RefreshDailyRewardIfNeeded(currentTime, config, redeemedDailyRewardBlocks, forceUpdate);
    }
    bool operator==(const RewardJourneyData&) const = default;
    void Fields(engine::FieldList& f) {
        f("rss", redeemedStarStandardBlocks)("rsb", redeemedStarBonusBlocks)("rdrb", redeemedDailyRewardBlocks);
        f("repsb", redeemedExpPathStandardBlocks)("reppb", redeemedExpPathPremiumBlocks)("sp", songBoxUnlockProgresses);
        f("drc", dailyRewardConfig);
    }
};

// For all players.
struct RewardJourneyConfigs {
    static constexpr const char* titleKey = "rewardJourneyConfigs";
    StarRoadConfig starRoadConfig;
    ExpPathConfig expPathConfig;
    SongBoxUnlockConfig songBoxUnlockConfig;
    ShardBoxDropTableConfig shardBoxDropTable;
    MusicPool musicPool;
    DailyRewardGenerationConfig dailyRewardGenerationConfig;

    std::optional<RoadReward> ResolveReward(RewardJourneyData::JourneyType journeyType, int blockIndex) const;
    void Fields(engine::FieldList& f) {
        f("sr", starRoadConfig)("er", expPathConfig)("sb", songBoxUnlockConfig)("sdt", shardBoxDropTable)("mp",
                                                                                                          musicPool);
        f("drpc", dailyRewardGenerationConfig);
    }
};

// What a hosted backend would hold for all players.
class SharedConfigs final : public engine::Object {
public:
    RewardJourneyConfigs rewardJourneyConfigs;
    RatingConfig ratingConfig;
    std::map<std::string, int> prices;  // in gems, by catalogue id; songs are "pack-evening-copper-fox"
    void Fields(engine::FieldList&) override;
    void Loaded() override;
};

struct AllSongsBeatmapConfigs {
    static constexpr const char* titleKey = "allSongsBeatmapConfigs";
    RatingConfig ratingConfig;
    void Fields(engine::FieldList& f) { f("rc", ratingConfig); }
};

}  // namespace Durazi
