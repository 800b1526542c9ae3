/*
 * Translates between gem counts and reward ids through one table, and holds the random generator
 * for rewards.
 */
#include "game/playerdata/records/simple_reward.h"

#include <map>
#include <random>
#include <stdexcept>

#include "engine/base/format.h"

namespace Durazi {

engine::Random& RewardChance() {
    // Seeded once, at the first call. The cast comes before the shift because a 32-bit value can't
    // be shifted by 32.
    static engine::Random chance((uint64_t(std::random_device{}()) << 32) ^ std::random_device{}());
    return chance;
}

static const std::map<std::string, int> gemCounts{
    {"gems1", 1}, {"gems10", 10}, {"gems40", 40}, {"gems70", 70}, {"gems100", 100}};

int SimpleReward::GemsCount() const {
    // The check relies on None and Skin being the lowest and highest reward types.
    if (rewardType < SimpleRewardType::None || rewardType > SimpleRewardType::Skin)
        throw std::out_of_range("RewardType");
    const auto found = gemCounts.find(rewardId);
    return rewardType == SimpleRewardType::Gems && found != gemCounts.end() ? found->second : 0;
}
SimpleReward SimpleReward::OfGems(int count) {
    SimpleReward reward{SimpleRewardType::Gems, engine::Format("gems{0}", count)};
    // Only counts in the table make a reward: 40 becomes "gems40", while 50 throws.
    if (!gemCounts.contains(reward.rewardId)) throw std::invalid_argument(reward.rewardId + " is no reward");
    return reward;
}
std::string SimpleReward::ToString() const {
    return engine::Format("{0}::{1}", engine::EnumName(rewardType), rewardId);
}

}  // namespace Durazi
