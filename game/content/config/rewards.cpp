#include "game/content/config/rewards.h"

#include <set>
#include <stdexcept>

template struct engine::Registered<Durazi::RewardDefinition>;
template struct engine::Registered<Durazi::RewardConfig>;

namespace Durazi {

void RewardDefinition::Fields(engine::FieldList& f) {
    FIELDS(f, defaultSpriteConfig, bigSpriteConfig, descriptionLocalizationKey, showCount);
}
void RewardDefinition::Loaded() {
    for (auto* config : {&defaultSpriteConfig, &bigSpriteConfig})
        if (!std::ranges::is_sorted(config->countableSprites, {}, &CountableSprite::count))
            throw std::runtime_error("countableSprites must ascend by count");
}
engine::Asset<engine::Texture> RewardDefinition::GetSprite(int count, bool useBigSprite) const {
    auto& config = useBigSprite ? bigSpriteConfig : defaultSpriteConfig;
    auto sprite = config.sprite;
    for (auto& entry : config.countableSprites)
        if (entry.count <= count) sprite = entry.sprite;
    return sprite;
}

void RewardConfig::Fields(engine::FieldList& f) {
    FIELDS(f, rewardDefinitions, expPath);
}
void RewardConfig::Loaded() {
    std::set<std::string_view> ids;
    for (auto& gems : expPath.gemsRewardDefinitions)
        if (!ids.insert(gems.id).second) throw std::runtime_error("two gem rewards have the id '" + gems.id + "'");
    if (!std::ranges::is_sorted(expPath.badgeConfigs, std::greater(), &BadgeConfig::startLevel))
        throw std::runtime_error("badgeConfigs must descend by startLevel");
}

const RewardConfig::GemsRewardDefinition* RewardConfig::ExpPathLocalConfig::ResolveGemsReward(
    std::string_view id) const {
    auto found = std::ranges::find(gemsRewardDefinitions, id, &GemsRewardDefinition::id);
    return found == gemsRewardDefinitions.end() ? nullptr : &*found;
}
const RewardConfig::BadgeConfig* RewardConfig::ExpPathLocalConfig::BadgeOf(int level) const {
    for (auto& config : badgeConfigs)
        if (config.startLevel <= level) return &config;
    return badgeConfigs.empty() ? nullptr : &badgeConfigs.back();
}
engine::Asset<engine::Texture> RewardConfig::ExpPathLocalConfig::ResolveBadge(int level) const {
    auto* config = BadgeOf(level);
    return config ? config->badge : nullptr;
}
engine::Asset<engine::Texture> RewardConfig::ExpPathLocalConfig::ResolveMiniBadge(int level) const {
    auto* config = BadgeOf(level);
    return config ? config->miniBadge : nullptr;
}

}  // namespace Durazi
