// What the player is asked to do today, and the pools from which each day's missions are drawn.
#pragma once
#include <optional>
#include <vector>

#include "game/playerdata/records/bit_vector.h"
#include "game/playerdata/records/simple_reward.h"

namespace Durazi {

enum class DailyMissionType {
    BurnXKCalInTotal,  // today, in all
    // The others ask for N plays that …
    BurnXKCalForNTimes,
    APForNTimes,
    FCForNTimes,
    GradeXForNTimes,
    MissLessThanXForNTimes,
    ComboMoreThanX100ForNTimes,  // a combo of X times 100
    PlayCatchForNTimes,
    PlaySlashForNTimes,
    PlaySongForNTimes
};
namespace DailyMissionTypeExtensions {
bool IsCountBased(DailyMissionType type);  // all but the first
}

struct DailyMissionDefinition {
    DailyMissionType type{};
    int x = 0, nTimes = 0, m = 0;  // nobody reads m
    bool consecutively = false;    // a play that fails begins the count anew
    std::string ToString() const;  // "BurnXKCalForNTimes(100,2,0,_)"
    bool operator==(const DailyMissionDefinition&) const = default;
    void Fields(engine::FieldList& f) { f("t", type)("x", x)("nt", nTimes)("m", m)("c", consecutively); }
};

struct DailyMissionPool {
    struct Item {  // bounds are included
        DailyMissionType missionType{};
        int minX = 0, maxX = 0, minN = 0, maxN = 0, minM = 0, maxM = 0, minC = 0, maxC = 0;
        void Fields(engine::FieldList& f) {
            f("mt", missionType)("minx", minX)("maxx", maxX)("minn", minN)("maxn", maxN)("minm", minM)("maxm", maxM);
            f("minc", minC)("maxc", maxC);
        }
        void Loaded() const;
    };
    std::vector<Item> itemList;

    DailyMissionDefinition GenerateOneMission(engine::Random& random = RewardChance()) const;
    void Fields(engine::FieldList& f) { f("il", itemList); }
    void Loaded() const;
};
struct DailyRewardGenerationConfig {
    std::vector<DailyMissionPool> dailyMissionPools;  // one for each mission of a day
    static SimpleReward GenerateReward() { return SimpleReward::OfGems(1); }
    void Fields(engine::FieldList& f) { f("tl", dailyMissionPools); }
};

struct DailyRewardItem {
    DailyMissionDefinition mission;
    SimpleReward simpleReward;
    int64_t generatedTime = 0;  // ticks of the player's local time in the low 62 bits, the kind of time above them

    int64_t GeneratedTicks() const { return generatedTime & (utcTime - 1); }
    std::string ToString() const;
    bool operator==(const DailyRewardItem&) const = default;
    void Fields(engine::FieldList& f) { f("m", mission)("sr", simpleReward)("d", generatedTime); }

    static constexpr int64_t utcTime = int64_t(1) << 62;  // the kind that the missions are marked with
};

struct DailyRewardConfig {
    std::vector<DailyRewardItem> dailyRewardItems;
    std::optional<SimpleReward> ResolveReward(int blockIndex) const;
    void Clear() { dailyRewardItems.clear(); }

    // Times are local ticks. A clock that was set back keeps the missions.
    static bool IsItemTimeExpired(int64_t itemTime, int64_t currentTime);
    // Draws new missions for those of earlier days, or for all, and takes their claims back.
    void RefreshDailyRewardIfNeeded(int64_t currentTime, const DailyRewardGenerationConfig& config, BitVector& redeemed,
                                    bool forceUpdate, engine::Random& random = RewardChance());
    bool operator==(const DailyRewardConfig&) const = default;
    void Fields(engine::FieldList& f) { f("dmi", dailyRewardItems); }
};

}  // namespace Durazi
