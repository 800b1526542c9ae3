// What a player has earned, and the rules by which that changes: for the account on this machine as for those of a
// server. Knows neither files nor the running game.
#pragma once
#include "game/playerdata/backend/song_purchases.h"
#include "game/playerdata/backend/upload_play_record.h"
#include "game/playerdata/records/player_server_data.h"

namespace Durazi {

struct Account {
    int coinCount = 0;                               // gems
    PlayerServerData::Counts inventory, statistics;  // by their names; a song is the item "music::lanterns-up"
    RewardJourneyData rewardJourneyData;
    SongRecordData songRecordData;
    BestRatingRecords catchRatingRecords, slashRatingRecords;
    GameStatsRecords gameStatsRecords;
    ActivityTrackerData activityTrackerData;

    PlayerServerData ToServerData(std::string remoteId) const {
        return {std::move(remoteId), coinCount, inventory, statistics};
    }
};

// What leaderboards show of a player.
LeaderboardPlayerProfile ToPlayerProfile(const PlayerServerData& account, const SongRecordData& songs,
                                         RemoteProfile profile);

// Every operation changes the account that it is given. One that throws may have done half of it: give it a copy.
struct AccountRules {
    engine::Asset<SharedConfigs> configs;
    engine::Asset<RewardConfig> rewardConfig;  // says how many gems a level's reward is

    UploadPlayRecordResponse UploadPlayRecord(const UploadPlayRecordRequest& request, Account& account) const;
    RewardRedemptionResponse RedeemRoadReward(const RewardRedemptionRequest& request, Account& account) const;
    DailyRewardGenerationResponse DailyRewardGeneration(const DailyRewardGenerationRequest& request,
                                                        Account& account) const;
    ExpPathRedemptionResponse ExpPathRedeemLevel(const ExpPathRedemptionRequest& request, Account& account) const;
    ExpPathSkipLevelResponse ExpPathSkipLevel(const ExpPathSkipLevelRequest& request, Account& account) const;
    PurchaseSongsResponse PurchaseSongs(const PurchaseSongsRequest& request, Account& account) const;
    PurchaseSongBoxResponse PurchaseSongBox(const PurchaseSongBoxRequest& request, Account& account) const;

private:
    int PriceOf(const std::string& itemId) const;  // throws when it isn't for sale
};

}  // namespace Durazi
