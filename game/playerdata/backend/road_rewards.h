// Claiming what lies along the star road, and what the missions of the day pay.
#pragma once
#include "game/playerdata/backend/cloud_records.h"
#include "game/playerdata/records/reward_journey.h"

namespace Durazi {

struct RewardRedemptionRequest : BaseRequest {
    RewardJourneyData::JourneyType type = RewardJourneyData::JourneyType::StarStandard;
    int blockIndex = 0;
    void Fields(engine::FieldList& f) {
        BaseRequest::Fields(f);
        f("b", type)("i", blockIndex);
    }
};
struct UnlockedSong {  // with its charts of one difficulty
    std::string songId, slashBeatmapId, catchBeatmapId;
    void Fields(engine::FieldList& f) { f("s", songId)("sb", slashBeatmapId)("cb", catchBeatmapId); }
};
struct RewardRedemptionResponse : BaseResponse {
    struct ShardRewardResult {                               // a box of shards, and the song boxes that they opened
        int initialBoxProgress = 0, initialRequirement = 0;  // shards
        BeatmapDifficulty beatmapDifficulty = BeatmapDifficulty::Easy;
        std::optional<SongBoxUnlockProgresses::SongBoxUnlockProgress> songBoxProgress;  // afterwards
        std::vector<UnlockedSong> unlockedSongs;
        void Fields(engine::FieldList& f) {
            f("ibp", initialBoxProgress)("ibr", initialRequirement)("bm", beatmapDifficulty)("sp", songBoxProgress);
            f("u", unlockedSongs);
        }
    };

    std::optional<RoadReward> reward;  // of a star road
    SimpleReward simpleReward;
    int coinCount = 0;  // filled in by the backend
    bool isShardReward = false;
    ShardRewardResult shardRewardData;
    void Fields(engine::FieldList& f) {
        f("r", reward)("sr2", simpleReward)("cc", coinCount)("isr", isShardReward)("sr", shardRewardData);
    }
};
struct RewardRedemptionExecutor {  // marks the block in the player's data
    static RewardRedemptionResponse Run(const RewardRedemptionRequest& request, const RewardJourneyConfigs& configs,
                                        RewardJourneyData& data, int totalStars);
};

// New missions when a new day has begun for the player.
struct DailyRewardGenerationRequest : BaseRequest {
    int64_t localTimeUtcOffset = 0;  // ticks
    bool forceUpdate = false;        // replaces today's missions too
    void Fields(engine::FieldList& f) {
        BaseRequest::Fields(f);
        f("ltuo", localTimeUtcOffset)("fu", forceUpdate);
    }
};
struct DailyRewardGenerationResponse : BaseResponse {
    BitVector redeemedDailyRewardBlocks;
    DailyRewardConfig dailyRewardConfig;
    void Fields(engine::FieldList& f) { f("rdrb", redeemedDailyRewardBlocks)("drc", dailyRewardConfig); }
};
struct DailyRewardGenerationExecutor {
    static DailyRewardGenerationResponse Run(const DailyRewardGenerationRequest& request,
                                             const RewardJourneyConfigs& configs, RewardJourneyData& data);
};

}  // namespace Durazi
