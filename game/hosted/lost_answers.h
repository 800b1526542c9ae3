// What the server has answered when that got lost on the way. The account knows: it shows what was bought or redeemed.
#pragma once
#include "game/playerdata/backend/account.h"

namespace Durazi {

struct AccountState {
    PlayerServerData account;
    RewardJourneyData journey;
};

// The answer to a request that was made in one state and has led to another. None: it hasn't been done.
struct LostAnswers {
    const AccountState &before, &now;
    const RewardJourneyConfigs& configs;

    std::optional<PurchaseSongsResponse> To(const PurchaseSongsRequest& request) const;
    std::optional<PurchaseSongBoxResponse> To(const PurchaseSongBoxRequest& request) const;
    std::optional<RewardRedemptionResponse> To(const RewardRedemptionRequest& request) const;
    std::optional<ExpPathRedemptionResponse> To(const ExpPathRedemptionRequest& request) const;
    std::optional<ExpPathSkipLevelResponse> To(const ExpPathSkipLevelRequest& request) const;
    std::optional<DeleteAccountResponse> To(const DeleteAccountRequest& request) const;
};

}  // namespace Durazi
