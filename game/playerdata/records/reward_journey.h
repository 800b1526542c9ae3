// The reward economy: what designers set for everybody, and how far one player has come.
#pragma once
#include <string>
#include <vector>

#include "game/content/config/rewards.h"
#include "game/playerdata/records/best_records.h"

namespace Durazi {

class BeatmapUnlockData;

enum class SimpleRewardType { None = -1, Gems, Song, Skin };

struct SimpleReward {
    SimpleRewardType rewardType = SimpleRewardType::None;
    std::string rewardId;  // of a gem reward, a song or a skin

    int GemsCount() const;
    std::string ToString() const;  // "Gems::gems10"
    bool operator==(const SimpleReward&) const = default;
    void Fields(engine::FieldList& f) { f("rt", rewardType)("ri", rewardId); }
};

struct RoadReward {
    RewardIdentifier itemIdentifier{};
    int count = 0;
    bool operator==(const RoadReward&) const = default;
    void Fields(engine::FieldList& f) { f("i", itemIdentifier)("c", count); }
};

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

// How many shards open the next song box.
struct SongBoxUnlockConfig {
    struct ConfigBucket {
        int cumulativeBoxes = 0, requiredShards = 0;
        void Fields(engine::FieldList& f) { f("c", cumulativeBoxes)("r", requiredShards); }
    };
    std::vector<ConfigBucket> configBuckets;
    void Fields(engine::FieldList& f) { f("c", configBuckets); }
};

struct ShardBoxDropTableConfig {
    struct DropTableEntry {
        BeatmapDifficulty shardType = BeatmapDifficulty::Easy;
        int weight = 0;
        void Fields(engine::FieldList& f) { f("t", shardType)("w", weight); }
    };
    std::vector<DropTableEntry> dropTable;
    void Fields(engine::FieldList& f) { f("d", dropTable); }
};

// The songs that song boxes and shards can unlock.
struct MusicPool {
    struct MusicItem {
        struct BeatmapItem {
            GameModeType gameMode = GameModeType::Slash;
            BeatmapDifficulty difficulty = BeatmapDifficulty::Easy;
            std::string beatmapId;
            int difficultyLevel = 0;
            bool notIncludedInRating = false;
            void Fields(engine::FieldList& f) {
                f("m", gameMode)("d", difficulty)("i", beatmapId)("dl", difficultyLevel)("nirr", notIncludedInRating);
            }
        };
        std::string musicId;
        std::vector<BeatmapItem> beatmapList;
        void Fields(engine::FieldList& f) { f("i", musicId)("b", beatmapList); }
    };
    std::vector<MusicItem> items;
    // Is there a song with a chart of this difficulty that the player does not own yet?
    bool HasAvailableItems(BeatmapDifficulty difficulty, const BeatmapUnlockData& unlocks) const;
    void Fields(engine::FieldList& f) { f("l", items); }
};

enum class DailyMissionType : int {};

struct DailyMissionPool {
    struct Item {  // bounds are included
        DailyMissionType missionType{};
        int minX = 0, maxX = 0, minN = 0, maxN = 0, minM = 0, maxM = 0, minC = 0, maxC = 0;
        void Fields(engine::FieldList& f) {
            f("mt", missionType)("minx", minX)("maxx", maxX)("minn", minN)("maxn", maxN)("minm", minM)("maxm", maxM);
            f("minc", minC)("maxc", maxC);
        }
    };
    std::vector<Item> itemList;
    void Fields(engine::FieldList& f) { f("il", itemList); }
};
struct DailyRewardGenerationConfig {
    std::vector<DailyMissionPool> dailyMissionPools;
    void Fields(engine::FieldList& f) { f("tl", dailyMissionPools); }
};

struct SongBoxUnlockProgresses {
    struct SongBoxUnlockProgress {
        int numOpened = 0;       // boxes
        int numOutstanding = 0;  // shards that are not spent yet
        bool operator==(const SongBoxUnlockProgress&) const = default;
        void Fields(engine::FieldList& f) { f("o", numOpened)("p", numOutstanding); }
    };
    SongBoxUnlockProgress easy, normal, hard;
    bool operator==(const SongBoxUnlockProgresses&) const = default;
    void Fields(engine::FieldList& f) { f("e", easy)("n", normal)("h", hard); }
};

struct DailyMissionDefinition {
    DailyMissionType type{};
    int x = 0, nTimes = 0, m = 0;
    bool consecutively = false;
    bool operator==(const DailyMissionDefinition&) const = default;
    void Fields(engine::FieldList& f) { f("t", type)("x", x)("nt", nTimes)("m", m)("c", consecutively); }
};
struct DailyRewardItem {
    DailyMissionDefinition mission;
    SimpleReward simpleReward;
    int64_t generatedTime = 0;  // ticks of the player's local time in the low 62 bits, the kind of time above them
    bool operator==(const DailyRewardItem&) const = default;
    void Fields(engine::FieldList& f) { f("m", mission)("sr", simpleReward)("d", generatedTime); }
};
struct DailyRewardConfig {
    std::vector<DailyRewardItem> dailyRewardItems;
    std::optional<SimpleReward> ResolveReward(int blockIndex) const;
    void Clear() { dailyRewardItems.clear(); }
    bool operator==(const DailyRewardConfig&) const = default;
    void Fields(engine::FieldList& f) { f("dmi", dailyRewardItems); }
};

// One player's progress.
struct RewardJourneyData {
    static constexpr const char* dataKey = "rewardJourneyData";
    enum class JourneyType { StarStandard, StarBonus, DailyReward };
    enum class ExpPathType { Standard, Premium };

    BitVector redeemedStarStandardBlocks, redeemedStarBonusBlocks, redeemedDailyRewardBlocks;  // by place in the list
    BitVector redeemedExpPathStandardBlocks, redeemedExpPathPremiumBlocks;                     // by block id
    SongBoxUnlockProgresses songBoxUnlockProgresses;
    DailyRewardConfig dailyRewardConfig;

    bool CheckAndMarkRedeemed(JourneyType journeyType, int index);  // false: it was redeemed before
    bool CheckAndMarkRedeemed(ExpPathType pathType, int blockId);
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
    void Fields(engine::FieldList&) override;
};

struct AllSongsBeatmapConfigs {
    static constexpr const char* titleKey = "allSongsBeatmapConfigs";
    RatingConfig ratingConfig;
    void Fields(engine::FieldList& f) { f("rc", ratingConfig); }
};

}  // namespace Durazi
