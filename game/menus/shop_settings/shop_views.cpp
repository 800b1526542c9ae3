#include "game/menus/shop_settings/shop_views.h"

#include "engine/objects/library.h"
#include "game/content/config/game_configs_manager.h"
#include "game/core/localization.h"
#include "game/playerdata/player_data_manager.h"
#include "game/shell/view_manager.h"

template struct engine::Registered<Durazi::ShopLandingView>;
template struct engine::Registered<Durazi::ShopSongPackDetailDialogView>;

namespace Durazi {

static BackendController& Account() {
    return PlayerDataManager::Instance()->BackendController();
}
static std::string Say(const char* key) {
    return TableNameMethods::GetLocalizedString(key);
}

// ---- what an item is, and what it costs this player

static std::vector<std::string> SongsOf(const ShopItem& item) {
    if (auto* pack = dynamic_cast<const SongPackShopItem*>(&item)) return pack->musicInfoIds;
    if (auto* single = dynamic_cast<const SinglesShopItem*>(&item)) return {single->musicId};
    return {};
}
static std::vector<std::string> MissingSongsOf(const ShopItem& item) {
    std::vector<std::string> songs = SongsOf(item);
    std::erase_if(songs, [](const std::string& id) {
        return Account().playerServerDataProperty.Get().Inventory().contains(BeatmapUnlockData::ItemIdOf(id));
    });
    return songs;
}
static std::string PrefixOf(const ShopItem& item) {
    return item.templateType() == ShopItem::TemplateType::Singles ? ShopUtils::singlesItemPrefix : item.ItemId();
}

// A pack's cover is paid with its last song; who buys several at once saves a gem.
static int PriceOf(const ShopItem& item, const std::vector<std::string>& songs) {
    const StorePricesData& prices = Account().storePricesDataProperty.Get();
    if (SongsOf(item).empty()) return prices.GetPrice(item.ItemId()).price;
    const std::string prefix = PrefixOf(item) + "-";
    int sum = songs.size() > 1 ? -1 : 0;
    for (auto& id : songs) sum += prices.GetPrice(prefix + id).price;
    const std::string cover = prefix + ShopUtils::coverItemId;
    return songs.size() == 1 && prices.ContainItem(cover) ? sum + prices.GetPrice(cover).price : sum;
}

// ---- the page

void ShopLandingView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, list);
}

void ShopLandingView::Initialize(const Sections& sections, std::optional<Targets> targetItems,
                                 std::optional<int> requiredGems) {
    requiredGems_ = requiredGems;
    const engine::Asset<ShopItem> target = targetItems && !targetItems->empty() ? targetItems->front().first : nullptr;
    std::vector<ListPage::Row> rows;
    int first = 0;
    for (auto& section : sections) {
        for (auto& item : section->GetValidItems()) {
            if (item == target) first = int(rows.size());
            rows.push_back(
                {[this, item] { return ContentOf(*item); }, [this, item] { return Buy(item, MissingSongsOf(*item)); }});
        }
    }
    list->SetRows(std::move(rows), first);
}

ListPageRow::Content ShopLandingView::ContentOf(const ShopItem& item) const {
    const auto text = [](const TextKey& key) { return TableNameMethods::GetLocalizedString(key.key); };
    ListPageRow::Content content;
    content.picture = item.tileImage;
    if (auto* single = dynamic_cast<const SinglesShopItem*>(&item)) {
        const std::string& locale = Localization::Instance().selectedLocale.Get();
        content.title = single->GetMusicInfo()->GetLocalizedMusicName(locale);
        content.detail = single->GetMusicInfo()->GetLocalizedArtistName(locale);
    } else if (auto* pack = dynamic_cast<const SongPackShopItem*>(&item)) {
        content.title = text(pack->title);
        content.detail = TableNameMethods::GetLocalizedString(
            "shop_song_count", TextArguments{{"numSongs", std::to_string(pack->musicInfoIds.size())}});
    } else if (auto* box = dynamic_cast<const GridShopItem*>(&item)) {
        content.title = text(box->title);
        content.detail = Say("shop_box_hint");
    }
    const bool isOwned = !SongsOf(item).empty() && MissingSongsOf(item).empty();
    content.isOpen = !isOwned && item.ItemAvailability() == ShopItem::Availability::Available;
    if (content.isOpen) {
        content.actionIcon = engine::Content().Load<engine::Texture>("pictures/gem");
        content.action = std::to_string(PriceOf(item, MissingSongsOf(item)));
    } else {
        content.action = Say(isOwned ? "shop_owned" : "shop_sold_out");
    }
    return content;
}

void ShopLandingView::ViewDidBecomeTopView(bool afterPush) {
    SimpleCanvasView::ViewDidBecomeTopView(afterPush);
    if (!requiredGems_) return;
    const TextArguments difference = {{"difference", std::to_string(*std::exchange(requiredGems_, std::nullopt))}};
    Manager()
        ->ShowOkDialog({.title = TableNameMethods::GetLocalizedString("shop_need_more_gems", difference),
                        .description = Say("shop_gems_banner_text")})
        .Forget();
}

// ---- a purchase

void ShopLandingView::HandleItemClicked(engine::Asset<ShopItem> item, engine::Ref<ShopTile>, bool isSingleSongPurchase,
                                        Songs pickedSongs, StorePricesData) {
    std::vector<std::string> songs;
    for (auto& song : pickedSongs) songs.push_back(song->id);
    Buy(item, isSingleSongPurchase ? songs : MissingSongsOf(*item)).Forget();
}

engine::Task<> ShopLandingView::Buy(engine::Asset<ShopItem> item, std::vector<std::string> songs) {
    const int price = PriceOf(*item, songs);
    const int missing = price - Account().playerServerDataProperty.Get().CoinCount();
    if (missing > 0) {
        requiredGems_ = missing;
        co_return ViewDidBecomeTopView(false);
    }
    const char* question = songs.empty()       ? "shop_purchase_dialog_song_box_title"
                           : songs.size() == 1 ? "shop_purchase_dialog_singles_title"
                                               : "shop_purchase_dialog_song_pack_title";
    const auto answer = co_await Manager()->ShowOkOrCancelLoadingDialog(
        {.title = Say(question),
         .description =
             ContentOf(*item).title + ": " + TableNameMethods::GetLocalizedString("reward_gems_count", price),
         .proceedButtonText = Say("shop_purchase_proceed_text")});
    if (answer != DialogView::ActionButton::Proceed) co_return;
    if (co_await Pay(item, std::move(songs)))
        PlayerDataManager::Instance()->OnSpendingGems(price);
    else
        co_await Manager()->ShowGeneralFailureDialog();
}

engine::Task<bool> ShopLandingView::Pay(engine::Asset<ShopItem> item, std::vector<std::string> songs) {
    if (auto* box = dynamic_cast<const SongBoxShopItem*>(item.get())) {
        PurchaseSongBoxRequest request;
        request.songBoxItemId = box->ItemId();
        request.songBoxType = box->difficulty;
        const auto response = co_await Account().PurchaseSongBox(std::move(request));
        if (!response.purchased) co_return false;
        Account().UpdateInventoryWithNewSongItems({response.updatedSongItemData}, response.newGemCount);
        const auto song = GameConfigsManager::Instance()->musicMenuData.ResolveMusicInfo(
            response.shardRewardData.unlockedSongInfo.songId);
        co_await Manager()->ShowOkDialog(
            {.headerSprite = song->GetMusicJacket(),
             .title = Say("reward_new_song"),
             .description = song->GetLocalizedMusicName(Localization::Instance().selectedLocale.Get())});
        co_return true;
    }
    PurchaseSongsRequest request;
    request.prefix = PrefixOf(*item);
    request.musicInfoIds = std::move(songs);
    const auto response = co_await Account().PurchaseSongs(std::move(request));
    if (response.purchased)
        Account().UpdateInventoryWithNewSongItems(response.updatedSongItemData, response.newGemCount);
    co_return response.purchased;
}

}  // namespace Durazi
