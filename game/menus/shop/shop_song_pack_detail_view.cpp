#include "game/menus/shop/shop_song_pack_detail_view.h"

#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "game/core/localization.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"
#include "game/menus/shop/shop_prices.h"
#include "game/playerdata/player_data_manager.h"
#include "game/ui/navigation/group_key_responder.h"

template struct engine::Registered<Durazi::ShopDetailViewSinglesTile>;
template struct engine::Registered<Durazi::ShopSongPackDetailDialogView>;

namespace Durazi {

void ShopDetailViewSinglesTile::OnCreate() {
    ShopSinglesTile::OnCreate();
    onClick.Add(*this, [this](auto&, auto&) { priceTagClicked.Raise(); });
}

void ShopSongPackDetailDialogView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, panel, serverLoadingVeil, backgroundImage, closeButton, songPackTitle, numberOfSongLabel, songRows,
           shopDetailViewSinglesTilePrefab, songPackPriceTag, songPackPriceLabel, percentOff23Label, percentOff25Label);
}
void ShopSongPackDetailDialogView::OnCreate() {
    SimpleCanvasView::OnCreate();
    closeButton->clicked.Add(*this, [this] { HandleCloseButton(); });
    serverLoadingVeil->RetryRequested.Add(*this, [this] { Initialize(songPackShopItem_, std::nullopt).Forget(); });
}

engine::Task<> ShopSongPackDetailDialogView::Initialize(engine::Asset<ShopItem> songPack,
                                                        std::optional<StorePricesData> storePricesData) {
    songPackShopItem_ = std::dynamic_pointer_cast<const SongPackShopItem>(songPack);
    if (!songPackShopItem_) throw std::invalid_argument("songPack is not a SongPackShopItem");
    panel->SetActive(false);
    if (!storePricesData) {
        serverLoadingVeil->SetState(ServerLoadingVeil::State::Loading);
        const auto found = co_await ServerLoadingVeil::WaitForShopPricesAndAppStoreInit(*this);
        if (!found) co_return serverLoadingVeil->SetState(ServerLoadingVeil::State::Error);
        storePricesData = found->prices;
    }
    storePricesData_ = *storePricesData;
    UpdateUI();
    serverLoadingVeil->SetState(ServerLoadingVeil::State::Hidden);  // the keys go to what is there now
}

void ShopSongPackDetailDialogView::UpdateUI() {
    panel->SetActive(true);
    if (songPackShopItem_->tileImage) backgroundImage->sprite = songPackShopItem_->tileImage;
    songPackTitle->SetStringReference(songPackShopItem_->title);
    const Songs songs = songPackShopItem_->GetMusicInfos();
    numberOfSongLabel->SetSmartStringArgument("numSongs", std::to_string(songs.size()));

    Songs unowned;
    std::vector<engine::Ref<Halix::KeyboardNavigation::KeyResponder>> responders;
    for (auto& song : songs) {
        const auto item = std::make_shared<SinglesShopItem>();
        item->musicId = song->id;
        auto& row = Instantiate(*shopDetailViewSinglesTilePrefab, songRows->GetNode());
        row.Initialize(item);
        row.priceTagClicked.Add(*this, [this, song] { HandlePriceTagClicked({song}).Forget(); });
        responders.push_back(row.priceTag->GetNode().Get<Halix::KeyboardNavigation::KeyResponder>());
        if (!PlayerDataManager::Instance()->BackendController().IsForSale(song->id)) {
            row.MarkAsPurchased();
        } else {
            const int price = ShopPrices::OfSongs(*songPackShopItem_, {song->id}, storePricesData_);
            row.SetPriceTag(ShopPrices::InGems(price));
            unowned.push_back(song);
        }
    }
    songRows->ReinitializeResponders(std::move(responders));
    ShowPackPrice(unowned);
    songPackPriceTag->onClick.Add(*this, [this, unowned] { HandlePriceTagClicked(unowned).Forget(); });
}

void ShopSongPackDetailDialogView::ShowPackPrice(const Songs& unowned) {
    // What songs of these prices cost has always been reduced.
    const auto& ids = songPackShopItem_->musicInfoIds;
    const int unit = ids.empty() ? 0 : storePricesData_.GetPrice(songPackShopItem_->ItemId() + "-" + ids.back()).price;
    percentOff25Label->SetActive(unit == 75);
    percentOff23Label->SetActive(unit == 100);

    songPackPriceTag->GetNode().SetActive(unowned.size() != 1);  // the last one has its price in its row
    songPackPriceLabel->SetStringReference(unowned.size() == ids.size() ? "shop_whole_pack" : "shop_complete_pack");
    if (unowned.empty()) return songPackPriceTag->SetPurchased();
    ShopItem::PriceStruct price = ShopPrices::Of(*songPackShopItem_);
    if (unit == 75) price.percentOff = 25;
    if (unit == 100) price.percentOff = 23;
    songPackPriceTag->SetPrice(price);
}

void ShopSongPackDetailDialogView::HandleCloseButton() {
    if (!IsActive()) return;
    VibrationManager::OnCloseButtonClick();
    SfxManager::Instance()->PlayGeneralClose();
    PopModalSelf().Forget();
}
engine::Task<> ShopSongPackDetailDialogView::HandlePriceTagClicked(Songs songs) {
    if (!IsActive()) co_return;
    const StorePricesData prices = storePricesData_;
    co_await PopModalSelf(true, true);
    onSongPurchase.Raise(songs, prices);
    GetNode().Destroy();
}

}  // namespace Durazi
