// What is in a pack: each song with its own price, and the price of all that the player lacks. Whoever opens it buys
// what was chosen.
#pragma once
#include "game/menus/shop/shop_song_tiles.h"
#include "game/playerdata/records/player_server_data.h"
#include "game/shell/loading_view.h"

namespace Halix::KeyboardNavigation {
class AbstractGroupKeyResponder;
}

namespace Durazi {

class ShopDetailViewSinglesTile final : public ShopSinglesTile {
public:
    engine::Event<> priceTagClicked;
    void OnCreate() override;
};

class ShopSongPackDetailDialogView final : public SimpleCanvasView {
public:
    using Songs = std::vector<engine::Asset<MusicInfo>>;

    engine::Ref<engine::Node> panel;  // hidden until the prices are there
    engine::Ref<ServerLoadingVeil> serverLoadingVeil;
    engine::Ref<engine::Image> backgroundImage;
    engine::Ref<engine::Button> closeButton;
    engine::Ref<HalixLocalizedString> songPackTitle, numberOfSongLabel, songPackPriceLabel;
    engine::Ref<Halix::KeyboardNavigation::AbstractGroupKeyResponder> songRows;
    engine::Asset<ShopDetailViewSinglesTile> shopDetailViewSinglesTilePrefab;
    engine::Ref<ShopTilePriceTag> songPackPriceTag;
    engine::Ref<engine::Node> percentOff23Label, percentOff25Label;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    // Without prices it gets them itself.
    engine::Task<> Initialize(engine::Asset<ShopItem> songPack, std::optional<StorePricesData> storePricesData);
    engine::Event<Songs, StorePricesData> onSongPurchase;  // the dialog is gone by then

    ViewIdentifier Identifier() const override { return ViewIdentifier::ShopSongPackDetail; }
    ControlConfig Controls() const override { return ControlConfig::None; }

private:
    void UpdateUI();
    void ShowPackPrice(const Songs& unowned);
    void HandleCloseButton();
    engine::Task<> HandlePriceTagClicked(Songs songs);

    engine::Asset<SongPackShopItem> songPackShopItem_;
    StorePricesData storePricesData_;
};

}  // namespace Durazi
