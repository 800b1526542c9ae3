// Where gems buy songs.
#pragma once
#include "game/menus/list_page.h"
#include "game/playerdata/backend/backend_controller.h"
#include "game/shell/view.h"

namespace Durazi {

// One thing to buy, and a section of such things.
class ShopTile final : public engine::Component {
public:
    engine::Asset<ShopItem> item;
};
class ShopTileGroup final : public engine::Component {
public:
    std::vector<ShopTile*> Tiles() const { return GetNode().GetInTree<ShopTile>(); }
};

class ShopLandingView final : public SimpleCanvasView {
public:
    engine::Ref<ListPage> list;
    void Fields(engine::FieldList&) override;

    using Sections = std::vector<engine::Asset<ShopSection>>;
    using Targets = BackendController::ShopOffers;
    using Songs = std::vector<engine::Asset<MusicInfo>>;
    // Begins with the targets, or tells how many gems are missing.
    void Initialize(const Sections& sections, std::optional<Targets> targetItems, std::optional<int> requiredGems);

    struct TileGroupData {
        engine::Ref<ShopTileGroup> tileGroup;
    };
    std::vector<TileGroupData> tileGroupDataList;
    // Asks, and then buys the item, or only the picked songs of a pack.
    void HandleItemClicked(engine::Asset<ShopItem> item, engine::Ref<ShopTile> tile, bool isSingleSongPurchase,
                           Songs pickedSongs, StorePricesData storePrices);

    ViewIdentifier Identifier() const override { return ViewIdentifier::ShopLanding; }
    ControlConfig Controls() const override { return ControlConfig::Back | ControlConfig::CoinCount; }
    void ViewDidBecomeTopView(bool afterPush) override;

private:
    ListPageRow::Content ContentOf(const ShopItem& item) const;
    engine::Task<> Buy(engine::Asset<ShopItem> item, std::vector<std::string> songs);
    engine::Task<bool> Pay(engine::Asset<ShopItem> item, std::vector<std::string> songs);

    std::optional<int> requiredGems_;  // told when the page is there
};

// What is in a pack; songs can be picked.
class ShopSongPackDetailDialogView final : public SimpleCanvasView {
public:
    // Without prices it gets them itself.
    engine::Task<> Initialize(engine::Asset<ShopItem>, std::optional<StorePricesData>) { co_return; }

    engine::Event<ShopLandingView::Songs, StorePricesData> onSongPurchase;  // the dialog is gone by then

    ViewIdentifier Identifier() const override { return ViewIdentifier::ShopSongPackDetail; }
    ControlConfig Controls() const override { return ControlConfig::None; }
};

}  // namespace Durazi
