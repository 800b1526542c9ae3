// Ask before gems are spent: what it is, and what it costs. The bar shows meanwhile how many gems the player has.
#pragma once
#include "game/playerdata/backend/backend_controller.h"
#include "game/shell/dialog_view.h"

namespace Durazi {

class DialogMusicPreviewer;
class ServerLoadingVeil;

class ShopPurchaseConfirmationBaseDialogView : public DialogView {
public:
    engine::Asset<engine::Texture> headerImageSpriteToUse;
    engine::Ref<engine::Text> priceTagText;
    engine::Ref<engine::Node> gemIcon;
    void Fields(engine::FieldList&) override;

    using DialogView::Initialize;
    void Initialize(std::string description, const ShopItem::PriceStruct& price, std::string title,
                    std::string proceedButtonText);
    ControlConfig Controls() const override { return ControlConfig::CoinCount; }
};

// One song out of a pack, for pages that have no shop around them. It plays the song.
class SingleSongPurchaseDialogView final : public ShopPurchaseConfirmationBaseDialogView {
public:
    engine::Ref<engine::Node> box;  // hidden until the price is there
    engine::Ref<ServerLoadingVeil> serverLoadingVeil;
    engine::Ref<DialogMusicPreviewer> musicPreviewer;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnDestroy() override;

    using ShopPurchaseConfirmationBaseDialogView::Initialize;
    // The first of the offers must be a pack with this song.
    engine::Task<> Initialize(engine::Asset<Durazi::MusicInfo> musicInfo,
                              BackendController::ShopOffers targetItemAndPos);
    const engine::Asset<Durazi::MusicInfo>& MusicInfo() const { return info_; }
    // The account's answer; none while the player hasn't bought it.
    const std::optional<engine::Task<PurchaseSongsResponse>>& ServerTask() const { return serverTask_; }

    engine::Ref<engine::SoundSource> BackgroundAudioSource() override;
    Durazi::AudioChannelIndexer AudioChannelIndexer() override;

private:
    void HandleProceedButtonClicked() override;

    engine::Asset<Durazi::MusicInfo> info_;
    BackendController::ShopOffers itemAndPos_;
    std::optional<engine::Task<PurchaseSongsResponse>> serverTask_;
    int songPrice_ = 0;
};

}  // namespace Durazi
