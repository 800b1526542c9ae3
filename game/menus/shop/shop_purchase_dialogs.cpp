#include "game/menus/shop/shop_purchase_dialogs.h"

#include "engine/graphics/texture.h"
#include "engine/ui/text.h"
#include "game/menus/shop/shop_music_preview.h"
#include "game/menus/shop/shop_prices.h"
#include "game/playerdata/player_data_manager.h"
#include "game/shell/loading_view.h"
#include "game/shell/view_manager.h"

template struct engine::Registered<Durazi::ShopPurchaseConfirmationBaseDialogView>;
template struct engine::Registered<Durazi::SingleSongPurchaseDialogView>;

namespace Durazi {

void ShopPurchaseConfirmationBaseDialogView::Fields(engine::FieldList& f) {
    DialogView::Fields(f);
    FIELDS(f, Optional(headerImageSpriteToUse), priceTagText, gemIcon);
}
void ShopPurchaseConfirmationBaseDialogView::Initialize(std::string description, const ShopItem::PriceStruct& price,
                                                        std::string title, std::string proceedButtonText) {
    Initialize({.headerSprite = headerImageSpriteToUse,
                .title = std::move(title),
                .description = std::move(description),
                .proceedButtonText = std::move(proceedButtonText)},
               true);
    gemIcon->SetActive(price.currency == ShopItem::Currency::Gems);
    priceTagText->text = std::to_string(price.price);
}

// ---- one song

void SingleSongPurchaseDialogView::Fields(engine::FieldList& f) {
    ShopPurchaseConfirmationBaseDialogView::Fields(f);
    FIELDS(f, box, serverLoadingVeil, musicPreviewer);
}
void SingleSongPurchaseDialogView::OnCreate() {
    ShopPurchaseConfirmationBaseDialogView::OnCreate();
    serverLoadingVeil->RetryRequested.Add(*this, [this] { Initialize(info_, itemAndPos_).Forget(); });
}
void SingleSongPurchaseDialogView::OnDestroy() {
    musicPreviewer->CleanUp();
}
engine::Ref<engine::SoundSource> SingleSongPurchaseDialogView::BackgroundAudioSource() {
    return musicPreviewer->AudioSource();
}
AudioChannelIndexer SingleSongPurchaseDialogView::AudioChannelIndexer() {
    return musicPreviewer->AudioChannelIndexer();
}

engine::Task<> SingleSongPurchaseDialogView::Initialize(engine::Asset<Durazi::MusicInfo> musicInfo,
                                                        BackendController::ShopOffers targetItemAndPos) {
    info_ = std::move(musicInfo);
    itemAndPos_ = std::move(targetItemAndPos);
    box->SetActive(false);
    serverLoadingVeil->SetState(ServerLoadingVeil::State::Loading);
    const auto found = co_await ServerLoadingVeil::WaitForShopPricesAndAppStoreInit(*this);
    serverLoadingVeil->SetState(found ? ServerLoadingVeil::State::Hidden : ServerLoadingVeil::State::Error);
    if (!found) co_return;
    const auto& pack = dynamic_cast<const SongPackShopItem&>(*itemAndPos_.at(0).first);
    songPrice_ = ShopPrices::OfSongs(pack, {info_->id}, found->prices);
    Initialize("Buy Single Song", ShopPrices::InGems(songPrice_), "Buy Single Song", "Purchase");
    box->SetActive(true);
    musicPreviewer->Initialize({info_});
}

void SingleSongPurchaseDialogView::HandleProceedButtonClicked() {
    if (!IsActive()) return;
    auto& account = PlayerDataManager::Instance()->BackendController();
    if (account.playerServerDataProperty.Get().CoinCount() < songPrice_)
        return Manager()->ShowFlashDialog("Not enough gem!");
    PurchaseSongsRequest request;
    request.prefix = itemAndPos_.front().first->ItemId();
    request.musicInfoIds = {info_->id, ShopUtils::coverItemId};
    serverTask_ = account.PurchaseSongs(std::move(request));
    ShopPurchaseConfirmationBaseDialogView::HandleProceedButtonClicked();
}

}  // namespace Durazi
