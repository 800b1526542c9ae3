/*
 * Each With method builds a changed copy by handing the constructor the untouched fields as they
 * are, so the object it is called on keeps its values.
 */
#include "game/playerdata/records/player_server_data.h"

namespace Durazi {

const PlayerServerData PlayerServerData::dummy("--disconnected--", 0, {}, {});

int PlayerServerData::GetStatsValue(const std::string& name, int defaultValue) const {
    auto found = statistics_.find(name);
    return found == statistics_.end() ? defaultValue : found->second;
}

PlayerServerData PlayerServerData::WithNewInventory(int newCoinCount, Counts newInventory) const {
    return {remoteId_, newCoinCount, std::move(newInventory), statistics_};
}
PlayerServerData PlayerServerData::WithNewCoinCount(int newCoinCount) const {
    return {remoteId_, newCoinCount, inventory_, statistics_};
}
PlayerServerData PlayerServerData::WithNewItems(const std::vector<std::string>& items) const {
    Counts inventory = inventory_;
    // A missing item starts at 0, so {a, a, b} on an empty inventory gives a 2 and b 1.
    for (auto& item : items) ++inventory[item];
    return {remoteId_, coinCount_, std::move(inventory), statistics_};
}
PlayerServerData PlayerServerData::WithNewStats(const Counts& newStats) const {
    // Insert skips keys that are present, so it matters that the copy starts from the new values:
    // {A:5} over {A:3, B:2} gives {A:5, B:2}.
    Counts statistics = newStats;
    statistics.insert(statistics_.begin(), statistics_.end());  // does not replace the new ones
    return {remoteId_, coinCount_, inventory_, std::move(statistics)};
}

const ShopItem::PriceStruct& StorePricesData::GetPrice(const std::string& itemId) const {
    return itemIdToPriceStructDict_.at(itemId);
}

}  // namespace Durazi
