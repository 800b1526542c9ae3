/*
 * Draws daily missions with rewards from configured pools and renews them when their day has
 * passed. RefreshDailyRewardIfNeeded ties it together: one position stands for a pool, its current
 * item and its bit in the redeemed set, so all three must keep the same order. The Loaded checks
 * reject empty pools and reversed ranges, on which the drawing relies.
 */
#include "game/playerdata/records/daily_missions.h"

#include <stdexcept>

#include "engine/base/clock.h"
#include "engine/base/format.h"
#include "game/core/date_time.h"

namespace Durazi {

bool DailyMissionTypeExtensions::IsCountBased(DailyMissionType type) {
    // The check and the answer rest on the order of the enum: a new type has to stand between
    // these two.
    if (type < DailyMissionType::BurnXKCalInTotal || type > DailyMissionType::PlaySongForNTimes)
        throw std::out_of_range("type");
    return type != DailyMissionType::BurnXKCalInTotal;
}

std::string DailyMissionDefinition::ToString() const {
    return engine::Format("{0}({1},{2},{3},{4})", engine::EnumName(type), x, nTimes, m, consecutively ? 'C' : '_');
}
std::string DailyRewardItem::ToString() const {
    const std::string day = UDateTime{GeneratedTicks()}.dateTime().substr(0, 10);
    return engine::Format("{0} [{1}] ({2})", mission.ToString(), simpleReward.ToString(), day);
}

// ---- drawing

void DailyMissionPool::Item::Loaded() const {
    if (minX > maxX || minN > maxN || minM > maxM || minC > maxC)
        throw std::runtime_error("the least number of a mission is above the largest");
}
void DailyMissionPool::Loaded() const {
    if (itemList.empty()) throw std::runtime_error("a pool has no missions");
}
DailyMissionDefinition DailyMissionPool::GenerateOneMission(engine::Random& random) const {
    // The upper bound of Between is exclusive, so the size itself is never drawn. The ranges below
    // add 1 for that reason: 3 to 5 becomes Between(3, 6).
    const Item& item = itemList.at(size_t(random.Between(0, int(itemList.size()))));
    DailyMissionDefinition mission;
    mission.type = item.missionType;
    mission.x = random.Between(item.minX, item.maxX + 1);
    mission.nTimes = random.Between(item.minN, item.maxN + 1);
    mission.m = random.Between(item.minM, item.maxM + 1);
    // A range of 0 to 1 leaves it to chance; 0 to 0 never asks for consecutive plays.
    mission.consecutively = random.Between(item.minC, item.maxC + 1) > 0;
    return mission;
}

// ---- today's

std::optional<SimpleReward> DailyRewardConfig::ResolveReward(int blockIndex) const {
    if (blockIndex < 0 || blockIndex >= int(dailyRewardItems.size())) return std::nullopt;
    return dailyRewardItems[size_t(blockIndex)].simpleReward;
}

// Tomorrow's stay, since somebody may have travelled. Later ones come from a clock that was wrong, and would stay for
// years.
bool DailyRewardConfig::IsItemTimeExpired(int64_t itemTime, int64_t currentTime) {
    // Compares whole days, not 24 hours: an item made just before midnight expires right after it.
    // An item of day 100 stays on days 99 and 100, and is replaced on day 98 or 101.
    const int64_t daysAhead = itemTime / engine::Clock::ticksPerDay - currentTime / engine::Clock::ticksPerDay;
    return daysAhead < 0 || daysAhead > 1;
}
void DailyRewardConfig::RefreshDailyRewardIfNeeded(int64_t currentTime, const DailyRewardGenerationConfig& config,
                                                   BitVector& redeemed, bool forceUpdate, engine::Random& random) {
    // The old size is taken before the resize, because items added by it have no mission yet and
    // must be drawn whatever their time says.
    const size_t count = config.dailyMissionPools.size(), before = dailyRewardItems.size();
    dailyRewardItems.resize(count);
    for (size_t i = 0; i < count; ++i) {
        auto& item = dailyRewardItems[i];
        if (i < before && !forceUpdate && !IsItemTimeExpired(item.GeneratedTicks(), currentTime)) continue;
        item.mission = config.dailyMissionPools[i].GenerateOneMission(random);
        item.simpleReward = config.GenerateReward();
        // The ticks are stored together with a flag, which is why the expiry check reads
        // GeneratedTicks() and not this field.
        item.generatedTime = currentTime | DailyRewardItem::utcTime;
        // The new mission takes over the position of the old one, so its reward must count as not
        // yet redeemed.
        redeemed.Set(int(i), false);
    }
}

}  // namespace Durazi
