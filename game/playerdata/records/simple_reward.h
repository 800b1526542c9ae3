// What the game gives to its players.
#pragma once
#include <string>

#include "engine/base/random.h"
#include "game/content/config/rewards.h"

namespace Durazi {

// What missions and surprise boxes are drawn with. The plays have another chance, so that they can be repeated.
engine::Random& RewardChance();

enum class SimpleRewardType { None = -1, Gems, Song, Skin };

struct SimpleReward {
    SimpleRewardType rewardType = SimpleRewardType::None;
    std::string rewardId;  // of a gem reward, a song or a skin

    int GemsCount() const;
    static SimpleReward OfGems(int count);  // throws when there is no reward of so many
    std::string ToString() const;           // "Gems::gems10"
    bool operator==(const SimpleReward&) const = default;
    void Fields(engine::FieldList& f) { f("rt", rewardType)("ri", rewardId); }
};

struct RoadReward {
    RewardIdentifier itemIdentifier{};
    int count = 0;
    bool operator==(const RoadReward&) const = default;
    void Fields(engine::FieldList& f) { f("i", itemIdentifier)("c", count); }
};

}  // namespace Durazi
