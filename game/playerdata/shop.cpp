/*
 * Describes what the shop offers and decides whether an item can still be bought, from what the
 * player has and which songs this game knows. Item types read their fields, the base's first, and
 * Loaded then checks their prices; a section drops null items and lists those whose songs resolve.
 * Availability is worked out anew at each call from the data manager and the game configs, so both
 * must exist by then. The daily special is kept with the player's data, not in its config.
 */
#include "game/playerdata/shop.h"

#include "engine/base/clock.h"
#include "engine/graphics/texture.h"
#include "game/content/config/game_configs_manager.h"
#include "game/core/collections.h"
#include "game/playerdata/player_data_manager.h"
#include "game/playerdata/records/beatmap_unlock_data.h"

template struct engine::Registered<Durazi::FullBannerShopItem>;
template struct engine::Registered<Durazi::GridShopItem>;
template struct engine::Registered<Durazi::SongBoxShopItem>;
template struct engine::Registered<Durazi::SinglesShopItem>;
template struct engine::Registered<Durazi::SongPackShopItem>;
template struct engine::Registered<Durazi::ShopSection>;
template struct engine::Registered<Durazi::ShopDailySpecialConfigs>;

namespace Durazi {

static const MusicMenuConfig& Songs() {
    return GameConfigsManager::Instance()->musicMenuData;
}
// The availability checks below take a song that is not for sale as one the player already has.
static bool IsForSale(const std::string& musicId) {
    return PlayerDataManager::Instance()->BackendController().IsForSale(musicId);
}

static bool IsPlayable(const MusicInfo& song) {
    return std::ranges::any_of(song.beatmapInfos, &BeatmapInfo::isAvailable);
}

void ShopItem::Fields(engine::FieldList& f) {
    FIELDS(f, itemId, price, seasonal, Optional(tileImage));
}
void ShopItem::Loaded() {
    if (!engine::Content().Has("config/shared")) return;
    const auto& prices = engine::Content().Load<SharedConfigs>("config/shared")->prices;
    // PricedIds can hold several ids, as a song pack's does, and a single one without a price
    // makes the whole item fail.
    for (auto& id : PricedIds())
        if (!prices.contains(id)) throw std::runtime_error("'" + id + "' has no price in config/shared");
}
std::string ShopUtils::InCatalogue(const std::string& id) {
    bool isStaging = PlayerDataManager::Instance()->debugSettings.backendEnvironment == BackendEnvironment::Staging;
    // On staging, "gems10" becomes "staging.gems10". The price check in Loaded uses ids without
    // this prefix.
    return isStaging ? "staging." + id : id;
}

void FullBannerShopItem::Fields(engine::FieldList& f) {
    ShopItem::Fields(f);
    FIELDS(f, title, description);
}
void GridShopItem::Fields(engine::FieldList& f) {
    ShopItem::Fields(f);
    FIELDS(f, title, subtitle, isBestValue, isSuperPopular);
}
void SongBoxShopItem::Fields(engine::FieldList& f) {
    GridShopItem::Fields(f);
    FIELDS(f, difficulty);
}
ShopItem::Availability SongBoxShopItem::ItemAvailability() const {
    const auto& account = PlayerDataManager::Instance()->BackendController();
    const auto& configs = account.rewardJourneyConfigsProperty.Get();
    // The configs are tested first, because the pool is read through them. Songs that aren't for
    // sale count as unlocked, so a box with nothing new in it is out of stock.
    if (!configs || !configs->musicPool.HasAvailableItems(difficulty, *account.SongsNotForSale()))
        return Availability::OutOfStock;
    // A server of another age may draw a song that this game can't show, or has opened to everybody.
    const auto open = Songs().GetDefaultUnlockedMusicIds();
    // A single unusable song closes the whole box, because a draw could land on it. Songs that are
    // no longer for sale pass without a look.
    const bool areAllOfUse = std::ranges::all_of(configs->musicPool.GetAvailableItems(difficulty), [&](auto& item) {
        engine::Asset<MusicInfo> song;
        return !IsForSale(item.musicId) ||
               (!open.contains(item.musicId) && Songs().TryResolveMusicInfo(item.musicId, song));
    });
    return areAllOfUse ? Availability::Available : Availability::OutOfStock;
}

void SinglesShopItem::Fields(engine::FieldList& f) {
    ShopItem::Fields(f);
    FIELDS(f, musicId);
}
engine::Asset<MusicInfo> SinglesShopItem::GetMusicInfo() const {
    return Songs().ResolveMusicInfo(musicId);
}
ShopItem::Availability SinglesShopItem::ItemAvailability() const {
    auto song = GetMusicInfo();
    // Purchased takes two things: a playable chart, and a song that is no longer for sale.
    return IsPlayable(*song) && !IsForSale(song->id) ? Availability::Purchased : Availability::Available;
}

void SongPackShopItem::Fields(engine::FieldList& f) {
    ShopItem::Fields(f);
    FIELDS(f, title, musicInfoIds);
}
std::vector<engine::Asset<MusicInfo>> SongPackShopItem::GetMusicInfos() const {
    std::vector<engine::Asset<MusicInfo>> songs;
    for (auto& id : musicInfoIds) songs.push_back(Songs().ResolveMusicInfo(id));
    return songs;
}
ShopItem::Availability SongPackShopItem::ItemAvailability() const {
    // One playable song that the player lacks keeps the pack on offer; songs without a playable
    // chart don't count.
    for (auto& song : GetMusicInfos())
        if (IsPlayable(*song) && IsForSale(song->id)) return Availability::Available;
    return Availability::Purchased;
}

// For the itemId "pack" with songs a and b there are three ids: one for the cover, then "pack-a"
// and "pack-b". Loaded wants a price for each.
std::vector<std::string> SongPackShopItem::PricedIds() const {
    std::vector<std::string> ids{itemId + "-" + ShopUtils::coverItemId};
    for (auto& id : musicInfoIds) ids.push_back(itemId + "-" + id);
    return ids;
}

void ShopSection::Fields(engine::FieldList& f) {
    FIELDS(f, sectionType, sectionLayout, title, items);
}

std::vector<engine::Asset<ShopItem>> ShopSection::GetValidItems() const {
    std::vector<engine::Asset<ShopItem>> valid;
    // An item is left out if even one of its songs doesn't resolve. One without songs stays, as
    // all_of is true for an empty list.
    std::ranges::copy_if(items, std::back_inserter(valid), [](auto& item) {
        return std::ranges::all_of(item->SongIds(), [](auto& id) {
            engine::Asset<MusicInfo> song;
            return Songs().TryResolveMusicInfo(id, song);
        });
    });
    return valid;
}
void ShopSection::Loaded() {
    // GetValidItems dereferences each item, so the null ones have to go before it runs.
    std::erase(items, nullptr);  // one with a mistake was reported
}

void ShopDailySpecialConfigs::Fields(engine::FieldList& f) {
    FIELDS(f, musicInfoIds);
}
// Gives the stored song without a look at its expiry, so GenerateNewDailySpecialIfNeeded should
// run first. The reference leads into the player's data and shows the next special once that is
// drawn.
const std::string& ShopDailySpecialConfigs::GetDailySpecialMusicId() const {
    return PlayerDataManager::Instance()->shopDailySpecialData.currentDailySpecialMusicInfoId;
}
void ShopDailySpecialConfigs::GenerateNewDailySpecialIfNeeded(const BeatmapUnlockData& unlocks) const {
    const int64_t expiry = PlayerDataManager::Instance()->shopDailySpecialData.dailySpecialExpiry;
    if (expiry < engine::CurrentClock().UtcTicks()) GenerateNewDailySpecialIf(unlocks);
}
void ShopDailySpecialConfigs::GenerateNewDailySpecialIf(const BeatmapUnlockData& unlocks) const {
    std::vector<std::string> candidates;
    std::ranges::copy_if(musicInfoIds, std::back_inserter(candidates), [&](auto& id) { return !unlocks[id]; });
    // When every candidate is unlocked, the old special and its expiry stay, and nothing is picked
    // from an empty list.
    if (candidates.empty()) return;
    auto& player = *PlayerDataManager::Instance();
    // The day counts from this moment, not from the old expiry. The last special isn't excluded,
    // so it can be drawn again.
    player.shopDailySpecialData = {engine::CurrentClock().UtcTicks() + engine::Clock::ticksPerDay,
                                   ListExtension::RandomlyPickOne(candidates)};
    player.SaveShopDailySpecialData();
}

}  // namespace Durazi
