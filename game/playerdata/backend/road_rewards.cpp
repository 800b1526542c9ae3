#include "game/playerdata/backend/road_rewards.h"

#include <stdexcept>

#include "engine/base/clock.h"
#include "engine/base/format.h"
#include "game/playerdata/records/activity_tracker.h"

namespace Durazi {

using engine::Format;
using JourneyType = RewardJourneyData::JourneyType;

static RoadReward CheckStarBlock(const RewardRedemptionRequest& request, const StarRoadConfig& road, int totalStars) {
    auto& blocks = request.type == JourneyType::StarBonus ? road.bonusBlocks : road.standardBlocks;
    const int index = request.blockIndex;
    if (index < 0 || index >= int(blocks.size()))
        throw std::out_of_range(
            Format("request.BlockIndex: Invalid block Index: {0} for type {1}", index, engine::EnumName(request.type)));
    auto& block = blocks[size_t(index)];
    if (totalStars < block.starCount)
        throw std::runtime_error(Format("Insufficient star curr={0}, required={1}", totalStars, block.starCount));
    return block.reward;
}

RewardRedemptionResponse RewardRedemptionExecutor::Run(const RewardRedemptionRequest& request,
                                                       const RewardJourneyConfigs& configs, RewardJourneyData& data,
                                                       int totalStars) {
    RewardRedemptionResponse response;
    const bool isMission = request.type == JourneyType::DailyReward;
    if (!isMission) response.reward = CheckStarBlock(request, configs.starRoadConfig, totalStars);
    if (!data.CheckAndMarkRedeemed(request.type, request.blockIndex))
        throw std::runtime_error(Format("Block already redeemed: {0}", request.blockIndex));

    const auto reward = isMission ? data.dailyRewardConfig.ResolveReward(request.blockIndex)
                                  : std::optional(SimpleReward::OfGems(response.reward->count));
    if (!reward)
        throw std::runtime_error(Format("Could not resolve reward for block {0} of {1}", request.blockIndex,
                                        engine::EnumName(request.type)));
    response.simpleReward = *reward;
    return response;
}

DailyRewardGenerationResponse DailyRewardGenerationExecutor::Run(const DailyRewardGenerationRequest& request,
                                                                 const RewardJourneyConfigs& configs,
                                                                 RewardJourneyData& data) {
    const int64_t now =
        SharedTimeUtils::GetReconstructedLocalTime(engine::CurrentClock().UtcTicks(), request.localTimeUtcOffset);
    data.RefreshDailyRewardIfNeeded(now, configs.dailyRewardGenerationConfig, request.forceUpdate);
    DailyRewardGenerationResponse response;
    response.redeemedDailyRewardBlocks = data.redeemedDailyRewardBlocks;
    response.dailyRewardConfig = data.dailyRewardConfig;
    return response;
}

}  // namespace Durazi
