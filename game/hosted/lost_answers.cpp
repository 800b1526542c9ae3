#include "game/hosted/lost_answers.h"

#include <algorithm>

#include "game/playerdata/records/beatmap_unlock_data.h"

namespace Durazi {

static bool Owns(const AccountState& state, const std::string& songId) {
    return state.account.Inventory().contains(BeatmapUnlockData::ItemIdOf(songId));
}

// A song that the player owns is bought, whichever try has done it.
std::optional<PurchaseSongsResponse> LostAnswers::To(const PurchaseSongsRequest& request) const {
    const auto isThere = [&](auto& id) { return id == ShopUtils::coverItemId || Owns(now, id); };
    if (!std::ranges::all_of(request.musicInfoIds, isThere)) return std::nullopt;
    PurchaseSongsResponse response;
    response.purchased = true;
    response.musicInfoIds = request.musicInfoIds;
    response.newGemCount = now.account.CoinCount();
    response.serverPrices = {before.account.CoinCount() - response.newGemCount};
    return response;
}

std::optional<PurchaseSongBoxResponse> LostAnswers::To(const PurchaseSongBoxRequest& request) const {
    if (now.account.CoinCount() >= before.account.CoinCount()) return std::nullopt;
    const auto songs = configs.musicPool.GetAvailableItems(request.songBoxType);
    const auto song =
        std::ranges::find_if(songs, [&](auto& one) { return Owns(now, one.musicId) && !Owns(before, one.musicId); });
    if (song == songs.end()) return std::nullopt;
    PurchaseSongBoxResponse response;
    response.purchased = true;
    response.newGemCount = now.account.CoinCount();
    response.updatedSongItemData = {BeatmapUnlockData::ItemIdOf(song->musicId)};
    response.shardRewardData = {request.songBoxType, {song->musicId, song->slashBeatmapId, song->catchBeatmapId}};
    return response;
}

// The rules give a reward once. What they would give before and not now has been redeemed.
template <class Rule>
static auto Redeemed(const LostAnswers& states, Rule rule) {
    using Response = decltype(rule(std::declval<AccountState&>()));
    const auto ask = [&](AccountState state) -> std::optional<Response> {
        try {
            return rule(state);
        } catch (const std::exception&) {
            return std::nullopt;
        }
    };
    auto response = ask(states.before);
    if (response && !ask(states.now)) {
        response->coinCount = states.now.account.CoinCount();
        return response;
    }
    return std::optional<Response>();
}
std::optional<RewardRedemptionResponse> LostAnswers::To(const RewardRedemptionRequest& request) const {
    return Redeemed(*this, [&](AccountState& state) {
        return RewardRedemptionExecutor::Run(request, configs, state.journey, state.account.TotalStars());
    });
}
std::optional<ExpPathRedemptionResponse> LostAnswers::To(const ExpPathRedemptionRequest& request) const {
    return Redeemed(*this, [&](AccountState& state) {
        return ExpPathRedemptionExecutor::Run(request, configs.expPathConfig, state.journey,
                                              state.account.Experience());
    });
}

std::optional<ExpPathSkipLevelResponse> LostAnswers::To(const ExpPathSkipLevelRequest& request) const {
    const auto isReached = [&](const AccountState& state) {
        return configs.expPathConfig.CountEligibleBlocks(state.account.Experience()) > request.targetLevel;
    };
    if (isReached(before) || !isReached(now)) return std::nullopt;
    ExpPathSkipLevelResponse response;
    response.coinCount = now.account.CoinCount();
    response.experience = now.account.Experience();
    return response;
}

// The device has got a new account by signing in.
std::optional<DeleteAccountResponse> LostAnswers::To(const DeleteAccountRequest&) const {
    if (now.account.RemoteId() == before.account.RemoteId()) return std::nullopt;
    return DeleteAccountResponse();
}

}  // namespace Durazi
