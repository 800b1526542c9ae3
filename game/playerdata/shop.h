// The shop's sections and tiles: song packs, single songs and song boxes, paid with gems.
#pragma once
#include "game/content/config/music_info.h"

namespace Durazi {

namespace ShopUtils {
inline const std::string coverItemId = "cover";                 // what a pack has beside its songs: a price, no song
inline const std::string singlesItemPrefix = "calyra.singles";  // of the songs that are sold one by one
std::string InCatalogue(const std::string& id);                 // as the chosen backend environment names it
}  // namespace ShopUtils

class ShopItem : public engine::Object {
public:
    enum class TemplateType { FullBanner, SongPack, Singles, GridItem };
    enum class Availability { Available, OutOfStock, Purchased };
    enum class Currency { Gems };
    struct PriceStruct {
        Currency currency = Currency::Gems;
        int price = 0;
        int percentOff = 0;
        TextKey localizedDiscountString, localizedSeasonalString;
        void Fields(engine::FieldList& f) {
            FIELDS(f, currency, price, percentOff, localizedDiscountString, localizedSeasonalString);
        }
    };
    struct SeasonalStruct {
        bool isLimited = false;
        UDateTime startTime, endTime;
        void Fields(engine::FieldList& f) { FIELDS(f, isLimited, startTime, endTime); }
    };

    std::string itemId;  // in the catalogue
    PriceStruct price;
    SeasonalStruct seasonal;
    engine::Asset<engine::Texture> tileImage;

    std::string ItemId() const { return ShopUtils::InCatalogue(itemId); }
    virtual Availability ItemAvailability() const { return Availability::Available; }
    virtual TemplateType templateType() const = 0;
    virtual std::vector<std::string> PricedIds() const { return {}; }  // each must have a price
    virtual std::vector<std::string> SongIds() const { return {}; }
    void Fields(engine::FieldList&) override;
    void Loaded() override;
};

class FullBannerShopItem final : public ShopItem {
public:
    TextKey title, description;
    TemplateType templateType() const override { return TemplateType::FullBanner; }
    void Fields(engine::FieldList&) override;
};

class GridShopItem : public ShopItem {
public:
    TextKey title, subtitle;
    bool isBestValue = false, isSuperPopular = false;
    TemplateType templateType() const override { return TemplateType::GridItem; }
    void Fields(engine::FieldList&) override;
};

class SongBoxShopItem final : public GridShopItem {
public:
    BeatmapDifficulty difficulty = BeatmapDifficulty::Easy;
    Availability ItemAvailability() const override;
    std::vector<std::string> PricedIds() const override { return {itemId}; }
    void Fields(engine::FieldList&) override;
};

class SinglesShopItem final : public ShopItem {
public:
    std::string musicId;
    engine::Asset<MusicInfo> GetMusicInfo() const;
    Availability ItemAvailability() const override;
    TemplateType templateType() const override { return TemplateType::Singles; }
    std::vector<std::string> PricedIds() const override { return {ShopUtils::singlesItemPrefix + "-" + musicId}; }
    std::vector<std::string> SongIds() const override { return {musicId}; }
    void Fields(engine::FieldList&) override;
};

class SongPackShopItem final : public ShopItem {
public:
    TextKey title;
    std::vector<std::string> musicInfoIds;
    std::vector<engine::Asset<MusicInfo>> GetMusicInfos() const;
    Availability ItemAvailability() const override;
    TemplateType templateType() const override { return TemplateType::SongPack; }
    std::vector<std::string> PricedIds() const override;
    std::vector<std::string> SongIds() const override { return musicInfoIds; }
    void Fields(engine::FieldList&) override;
};

class ShopSection final : public engine::Object {
public:
    enum class SectionType { Featured, SongPacks, Singles, SongBoxes, Gems };
    enum class SectionLayout { FullBanner, ThreeColumns };

    SectionType sectionType = SectionType::Featured;
    SectionLayout sectionLayout = SectionLayout::FullBanner;
    TextKey title;
    std::vector<engine::Asset<ShopItem>> items;
    std::vector<engine::Asset<ShopItem>> GetValidItems() const;  // whose songs can be read
    void Fields(engine::FieldList&) override;
    void Loaded() override;
};

// One song a day at the front of the shop.
class ShopDailySpecialConfigs final : public engine::Object {
public:
    struct ShopDailySpecialData {        // kept with the player's data
        int64_t dailySpecialExpiry = 0;  // ticks of 100 ns since 1 January of year 1, UTC
        std::string currentDailySpecialMusicInfoId;
        void Fields(engine::FieldList& f) { FIELDS(f, dailySpecialExpiry, currentDailySpecialMusicInfoId); }
    };

    std::vector<std::string> musicInfoIds;  // to choose from

    const std::string& GetDailySpecialMusicId() const;  // of this player
    void GenerateNewDailySpecialIfNeeded(const BeatmapUnlockData& unlocks) const;
    void GenerateNewDailySpecialIf(const BeatmapUnlockData& unlocks) const;  // keeps the old one when all are unlocked
    void Fields(engine::FieldList&) override;
};

}  // namespace Durazi
