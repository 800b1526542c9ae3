#include "game/playerdata/backend/exp_path.h"

#include <stdexcept>

#include "engine/base/format.h"

namespace Durazi {

using engine::Format;

ExpPathRedemptionResponse ExpPathRedemptionExecutor::Run(const ExpPathRedemptionRequest& request,
                                                         const ExpPathConfig& config, RewardJourneyData& data,
                                                         int playerExperience) {
    int index = request.blockIndex;
    if (index < 0 || index >= int(config.blocks.size()))
        throw std::out_of_range(Format("request.BlockIndex: Invalid block index: {0}", index));
    auto& level = config.blocks[size_t(index)];
    if (playerExperience < level.expCount)
        throw std::runtime_error(
            Format("Insufficient experience curr={0}, required={1}", playerExperience, level.expCount));
    if (!data.CheckAndMarkRedeemed(request.type, level.blockId))
        throw std::runtime_error(Format("Block already redeemed: {0}", index));

    ExpPathRedemptionResponse response;
    bool isPremium = request.type == RewardJourneyData::ExpPathType::Premium;
    response.reward = isPremium ? level.premiumReward : level.standardReward;
    return response;
}

ExpPathSkipLevelExecutor::Result ExpPathSkipLevelExecutor::Run(const ExpPathSkipLevelRequest& request,
                                                               const ExpPathConfig& config, int playerExperience,
                                                               int playerGemCount) {
    int target = request.targetLevel;
    if (target < 0 || target >= int(config.blocks.size()))
        throw std::out_of_range(Format("request.TargetLevel: Invalid target level: {0}", target));
    Result result;
    if (playerExperience >= config.blocks[size_t(target)].expCount) return result;  // reached already
    auto price = config.CalculateRequiredGems(playerExperience, target);
    result.response.notEnoughGems = price.gems > playerGemCount;
    if (result.response.notEnoughGems) return result;
    result.response.experience = price.targetExperience;
    result.gemCost = price.gems;
    return result;
}

}  // namespace Durazi
