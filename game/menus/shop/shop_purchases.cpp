// How things are bought in the shop: the account is asked only after the player has confirmed the price, and a
// presentation unpacks what it grants.
#include <numeric>

#include "engine/base/log.h"
#include "game/content/config/game_configs_manager.h"
#include "game/core/localization.h"
#include "game/core/plain_text.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"
#include "game/menus/rewards/song_box_reward_view.h"
#include "game/menus/rewards/song_pack_reward_view.h"
#include "game/menus/shop/shop_landing_view.h"
#include "game/menus/shop/shop_prices.h"
#include "game/menus/shop/shop_purchase_dialogs.h"
#include "game/playerdata/analytics_events.h"
#include "game/playerdata/player_data_manager.h"
#include "game/shell/failure_dialog.h"

namespace Durazi {

static BackendController& Account() {
    return PlayerDataManager::Instance()->BackendController();
}
static std::string Say(const char* key) {
    return TableNameMethods::GetLocalizedString(key);
}
static std::string NameOf(const MusicInfo& song) {
    return song.GetLocalizedMusicName(Localization::Instance().selectedLocale.Get());
}

void ShopLandingView::HandleItemClicked(engine::Asset<ShopItem> item, engine::Ref<ShopTile> tile,
                                        bool isSingleSongPurchase, Songs pickedSongs, StorePricesData storePrices) {
    if (!IsActive()) return;
    VibrationManager::OnButtonClick();
    SfxManager::Instance()->PlayGeneralClick();
    engine::LogInfo("Attempt to purchase {0}", item->ItemId());
    if (tile) MoveFocusTo(*tile);

    const auto pack = std::dynamic_pointer_cast<const SongPackShopItem>(item);
    std::vector<std::string> songIds;
    if (isSingleSongPurchase)
        for (auto& song : pickedSongs) songIds.push_back(song->id);
    else if (pack)
        songIds = ShopPrices::LockedSongs(*pack);
    const int price =
        isSingleSongPurchase ? ShopPrices::OfSongs(*pack, songIds, storePrices) : ShopPrices::Of(*item).price;
    AnalyticsManagerShop::TrackShopItemClick(*item, price);
    if (Account().playerServerDataProperty.Get().CoinCount() < price) return ScrollToGemsSection(price);

    if (pack)
        PurchaseSongPack(pack, std::move(songIds), price).Forget();
    else if (auto single = std::dynamic_pointer_cast<const SinglesShopItem>(item))
        PurchaseSingles(std::move(single), price).Forget();
    else if (auto box = std::dynamic_pointer_cast<const SongBoxShopItem>(item))
        PurchaseSongBox(std::move(box), price).Forget();
}

engine::Task<> ShopLandingView::HandleDetailButtonClicked(engine::Ref<ShopTile> tile, StorePricesData storePricesData) {
    if (!IsActive()) co_return;
    VibrationManager::OnButtonClick();
    SfxManager::Instance()->PlayGeneralClickWeak();
    auto& details = Instantiate(*shopSongPackDetailDialogViewPrefab, Manager()->GetNode());
    details.onSongPurchase.Add(
        *this, [this, tile](auto& songs, auto& prices) { HandleItemClicked(tile->item, tile, true, songs, prices); });
    co_await details.Initialize(tile->item, storePricesData);
    co_await Manager()->PushModalView(details);
}

// ---- what can be bought

engine::Task<> ShopLandingView::PurchaseSongPack(engine::Asset<SongPackShopItem> pack, std::vector<std::string> songIds,
                                                 int price) {
    const bool isWhole = songIds.size() == pack->musicInfoIds.size();
    const char* title = "shop_purchase_dialog_song_pack_title";
    std::string description;
    if (songIds.size() == 1) {
        title = "shop_purchase_dialog_singles_title";
        description = NameOf(*GameConfigsManager::Instance()->musicMenuData.ResolveMusicInfo(songIds.front()));
    } else {
        const std::string packTitle = StringUtils::ToOneLine(Say(pack->title.key.c_str()));
        const int count = int(songIds.size());
        description = TableNameMethods::GetLocalizedString("shop_purchase_dialog_song_pack_description", packTitle,
                                                           count, count * 6);  // each song has six charts
    }
    if (!co_await Confirm(isWhole ? songPackConfirmationDialogPrefab : genericGemSpendingConfirmationDialogPrefab,
                          title, std::move(description), price))
        co_return;
    PurchaseSongsRequest request;
    request.prefix = pack->ItemId();
    request.musicInfoIds = std::move(songIds);
    if (request.musicInfoIds.size() == 1) request.musicInfoIds.push_back(ShopUtils::coverItemId);
    if (const auto response = co_await PurchaseSongs(std::move(request), price))
        AnalyticsManagerShop::TrackShopPurchaseSongPack(*pack, price, *response);
}

engine::Task<> ShopLandingView::PurchaseSingles(engine::Asset<SinglesShopItem> single, int price) {
    if (!co_await Confirm(songPackConfirmationDialogPrefab, "shop_purchase_dialog_singles_title",
                          NameOf(*single->GetMusicInfo()), price))
        co_return;
    PurchaseSongsRequest request;
    request.prefix = ShopPrices::SinglesProduct();
    request.musicInfoIds = {single->musicId};
    if (co_await PurchaseSongs(std::move(request), price))
        AnalyticsManagerShop::TrackShopPurchaseSongSingles(*single, price);
}

engine::Task<> ShopLandingView::PurchaseSongBox(engine::Asset<SongBoxShopItem> box, int price) {
    if (!co_await Confirm(genericGemSpendingConfirmationDialogPrefab, "shop_purchase_dialog_song_box_title",
                          Say(box->title.key.c_str()), price))
        co_return;
    PurchaseSongBoxRequest request;
    request.songBoxItemId = box->ItemId();
    request.songBoxType = box->difficulty;
    auto& presentation = Instantiate(*songBoxPurchaseViewPrefab, Manager()->GetNode());
    presentation.Initialize(box->difficulty, Account().PurchaseSongBox(std::move(request)));
    const RedemptionResult result = co_await presentation.PresentWithManager(Manager());
    if (result == RedemptionResult::Success) {
        PlayerDataManager::Instance()->OnPurchaseShopItem(box->price.currency, price);
        AnalyticsManagerShop::TrackShopPurchaseSongBox(*box, price);
    }
    co_await Settle(result, price);
}

// ---- the steps of all purchases

engine::Task<bool> ShopLandingView::Confirm(engine::Asset<ShopPurchaseConfirmationBaseDialogView> dialogTemplate,
                                            std::string titleKey, std::string description, int price) {
    auto& dialog = Instantiate(*dialogTemplate, Manager()->GetNode());
    dialog.Initialize(std::move(description), ShopPrices::InGems(price), TableNameMethods::GetLocalizedString(titleKey),
                      Say("shop_purchase_proceed_text"));
    co_return co_await Manager()->ShowDialogView(dialog) == DialogView::ActionButton::Proceed;
}

engine::Task<std::optional<PurchaseSongsResponse>> ShopLandingView::PurchaseSongs(PurchaseSongsRequest request,
                                                                                  int price) {
    const engine::Task<PurchaseSongsResponse> purchase = Account().PurchaseSongs(std::move(request));
    auto& presentation = Instantiate(*songPackPurchaseViewPrefab, Manager()->GetNode());
    presentation.Initialize(purchase);
    const RedemptionResult result = co_await presentation.PresentWithManager(Manager());
    std::optional<PurchaseSongsResponse> response;
    if (result == RedemptionResult::Success) {  // only then there is an answer: else it may have failed
        response = co_await purchase;
        const auto& prices = response->serverPrices;
        PlayerDataManager::Instance()->OnPurchaseShopItem(ShopItem::Currency::Gems,
                                                          std::accumulate(prices.begin(), prices.end(), 0));
    }
    co_await Settle(result, price);
    co_return response;
}

engine::Task<> ShopLandingView::Settle(RedemptionResult result, int price) {
    if (result == RedemptionResult::NotEnoughGems) co_return ScrollToGemsSection(price);
    if (result == RedemptionResult::Failure)
        co_await ShowFailureDialog(*Manager(), "dialog_unable_to_purchase_song_box");
}

}  // namespace Durazi
