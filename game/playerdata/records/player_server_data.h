// The account's state at the backend, and the shop's prices. Values that never change: whoever changes something makes
// a copy.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "game/playerdata/shop.h"

namespace Durazi {

// A snapshot without setters. The With methods return a new object, so a caller has to store the
// result or the change is lost.
class PlayerServerData {
public:
    using Counts = std::map<std::string, int>;

    // These names are the keys in the statistics map, so a changed text would make the getters
    // below miss the values stored under the old one.
    static constexpr const char* starStatsName = "TotalStar";
    static constexpr const char* experienceStatsName = "Experience";
    static constexpr const char* catchRatingStatsName = "CatchRating";
    static constexpr const char* slashRatingStatsName = "SlashRating";
    static constexpr const char* finalRatingStatsName = "FinalRating";
    static constexpr const char* caloriesStatsName = "LifeTimeCalories";
    static constexpr const char* playedTimeName = "TotalPlayedTime";

    PlayerServerData(std::string remoteId, int coinCount, Counts inventory, Counts statistics)
        : remoteId_(std::move(remoteId)),
          coinCount_(coinCount),
          inventory_(std::move(inventory)),
          statistics_(std::move(statistics)) {}
    // It is built while the program starts, in no fixed order relative to globals of other source
    // files, so their constructors must not use it.
    static const PlayerServerData dummy;  // before any server answered

    const std::string& RemoteId() const { return remoteId_; }
    int CoinCount() const { return coinCount_; }  // gems
    // The reference points into this object. Binding it to the result of a temporary, as in
    // WithNewStats(x).Statistics(), leaves it dangling after the statement.
    const Counts& Inventory() const { return inventory_; }
    const Counts& Statistics() const { return statistics_; }
    // The default stands in just for a name that is absent; a stored 0 comes back as 0.
    int GetStatsValue(const std::string& name, int defaultValue) const;
    int TotalStars() const { return GetStatsValue(starStatsName, 0); }
    int Experience() const { return GetStatsValue(experienceStatsName, 0); }
    int CatchRating() const { return GetStatsValue(catchRatingStatsName, 0); }
    int SlashRating() const { return GetStatsValue(slashRatingStatsName, 0); }
    int FinalRating() const { return GetStatsValue(finalRatingStatsName, 0); }
    int LifeTimeCalories() const { return GetStatsValue(caloriesStatsName, 0); }
    int TotalPlayedTime() const { return GetStatsValue(playedTimeName, 0); }

    // The inventory is replaced as a whole, not merged: items missing from the new one are gone.
    PlayerServerData WithNewInventory(int newCoinCount, Counts newInventory) const;
    PlayerServerData WithNewCoinCount(int newCoinCount) const;
    // A negative delta takes away: 50 with -20 gives 30. The sum isn't limited, so the caller
    // checks beforehand that enough is there.
    PlayerServerData WithDeltaCoinCount(int deltaCoinCount) const {
        return WithNewCoinCount(coinCount_ + deltaCoinCount);
    }
    PlayerServerData WithNewItems(
        const std::vector<std::string>& items) const;             // one more of each, as often as it is listed
    PlayerServerData WithNewStats(const Counts& newStats) const;  // the others keep their values

private:
    std::string remoteId_;
    int coinCount_;
    Counts inventory_, statistics_;
};

class StorePricesData {
public:
    using Prices = std::map<std::string, ShopItem::PriceStruct>;
    StorePricesData() = default;
    explicit StorePricesData(Prices prices) : itemIdToPriceStructDict_(std::move(prices)) {}
    bool IsEmpty() const { return itemIdToPriceStructDict_.empty(); }  // until they are loaded
    bool ContainItem(const std::string& itemId) const { return itemIdToPriceStructDict_.contains(itemId); }
    // The reference points into the map and must not outlive this object. Ask ContainItem first
    // where the id may be missing.
    const ShopItem::PriceStruct& GetPrice(const std::string& itemId) const;  // throws for an unknown item

private:
    Prices itemIdToPriceStructDict_;
};

}  // namespace Durazi
