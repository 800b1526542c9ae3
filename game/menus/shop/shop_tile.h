// The tiles of the shop, and the groups in which they stand. Groups know where their tiles lie by declared sizes, so
// that the page can tell which tile the player looks at.
#pragma once
#include "game/core/enum_dictionary.h"
#include "game/menus/shop/shop_price_tag.h"
#include "game/ui/widgets/layout_helpers.h"

namespace engine {
class Image;
}

namespace Durazi {

class HalixLocalizedString;
class ShopTileCyclingMusicPreviewer;

class ShopTile : public engine::Component {
public:
    engine::Ref<engine::Image> backgroundImage;
    engine::Ref<ShopTilePriceTag> priceTag;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    engine::Asset<ShopItem> item;
    engine::Event<engine::Asset<ShopItem>, engine::Ref<ShopTile>> onClick;  // the player wants it

    virtual void Initialize(engine::Asset<ShopItem> shopItem);
    virtual void MarkAsPurchased();
    void RefreshPriceTag();
    void SetPriceTag(const ShopItem::PriceStruct& price);

    virtual ShopTileCyclingMusicPreviewer* GetPreviewer() const { return nullptr; }  // null: it has no songs
    virtual engine::Button* DetailButton() const { return nullptr; }                 // null: there is no more to say
    float TileHeight() const { return GetNode().size.y; }

protected:
    void HandleClick();  // also of what lies beside the price
};

// A box with a surprise.
class ShopGridItemTile final : public ShopTile {
public:
    engine::Ref<HalixLocalizedString> title, subtitle;
    engine::Ref<engine::Node> bestValueTag, superPopularTag;
    engine::Ref<engine::Button> imageButton;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;
    void Initialize(engine::Asset<ShopItem> shopItem) override;
};

// Tells something, and isn't for sale.
class ShopFullBannerTile final : public ShopTile {
public:
    engine::Ref<HalixLocalizedString> titleString, descriptionString;
    void Fields(engine::FieldList&) override;
    void Initialize(engine::Asset<ShopItem> shopItem) override;
};

// Tiles one below the other. Those out of sight have their place, but cost no layout and no drawing: each tile is a
// canvas, so that it can be left out as a whole.
class ShopTileColumn final : public engine::VerticalGroup {
public:
    engine::Wish Measure(engine::Axis) override;
    void Arrange(engine::Axis) override;
    bool LaysOutItsChildren() const override { return true; }
};

// A section: its title, and a tile for each item, in one column or in a grid.
class ShopTileGroup final : public engine::Component {
public:
    engine::Ref<HalixLocalizedString> titleLabel;
    engine::Ref<engine::Node> titleLayoutElement;  // as high as it says
    engine::Ref<engine::Node> contentRoot;         // its layout group places the tiles
    EnumDictionary<ShopItem::TemplateType, engine::Asset<ShopTile>> itemTilePrefabDictionary;
    void Fields(engine::FieldList&) override;

    engine::Event<engine::Asset<ShopItem>, engine::Ref<ShopTile>> onItemClicked;

    bool Initialize(const ShopSection& section, int64_t serverTimeTicks);  // false: it has no tile now
    const std::vector<engine::Ref<ShopTile>>& Tiles() const { return tiles_; }
    float GroupHeight() const { return groupHeight_; }
    int ColumnCount() const { return columnCount_; }

    // In canvas units from the group's top. Only one column has them: a grid answers 0 and null.
    float GetItemMidPos(const std::string& itemId) const;
    ShopTile* GetOverlappingTile(const VerticalSpan& span) const;  // the one with most of the span hears how much

private:
    struct TileSegment {
        engine::Ref<ShopTile> tile;
        VerticalSpan span;
    };
    std::vector<engine::Ref<ShopTile>> tiles_;
    std::vector<TileSegment> tileSegmentList_;
    float groupHeight_ = 0;
    int columnCount_ = 1;
};

bool IsInSeason(const ShopItem& item, int64_t serverTimeTicks);

}  // namespace Durazi
