// Redeeming the rewards of reached levels, and skipping levels for gems.
#pragma once
#include "game/playerdata/backend/cloud_records.h"
#include "game/playerdata/records/reward_journey.h"

namespace Durazi {

struct UpdatedSongItem {  // a song that came into the player's inventory
    std::string itemId;
    void Fields(engine::FieldList& f) { f("id", itemId); }
};

struct ExpPathRedemptionRequest : BaseRequest {
    RewardJourneyData::ExpPathType type = RewardJourneyData::ExpPathType::Standard;
    int blockIndex = 0;
    void Fields(engine::FieldList& f) {
        BaseRequest::Fields(f);
        f("t", type)("i", blockIndex);
    }
};
struct ExpPathRedemptionResponse : BaseResponse {
    SimpleReward reward;
    std::vector<UpdatedSongItem> updatedSongItems;  // this one and the gems are filled in by the backend
    int coinCount = 0;
    void Fields(engine::FieldList& f) { f("r", reward)("si", updatedSongItems)("g", coinCount); }
};
struct ExpPathRedemptionExecutor {  // marks the level in the player's data; throws and marks nothing when it may not
    static ExpPathRedemptionResponse Run(const ExpPathRedemptionRequest& request, const ExpPathConfig& config,
                                         RewardJourneyData& data, int playerExperience);
};

struct ExpPathSkipLevelRequest : BaseRequest {
    int targetLevel = 0;
    void Fields(engine::FieldList& f) {
        BaseRequest::Fields(f);
        f("l", targetLevel);
    }
};
struct ExpPathSkipLevelResponse : BaseResponse {
    bool notEnoughGems = false;
    int coinCount = 0;   // filled in by the backend
    int experience = 0;  // the player's new one; 0 when nothing was bought
    void Fields(engine::FieldList& f) { f("r", notEnoughGems)("g", coinCount)("x", experience); }
};
struct ExpPathSkipLevelExecutor {
    struct Result {
        ExpPathSkipLevelResponse response;
        int gemCost = 0;
    };
    static Result Run(const ExpPathSkipLevelRequest& request, const ExpPathConfig& config, int playerExperience,
                      int playerGemCount);
};

}  // namespace Durazi
