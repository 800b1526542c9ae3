// The shop: a long list of tiles, section by section. One hears the songs of the tile that passes, and buys with gems.
#pragma once
#include "game/menus/rewards/reward_redemption_view.h"
#include "game/menus/shop/shop_music_preview.h"
#include "game/menus/shop/shop_song_pack_detail_view.h"
#include "game/playerdata/backend/backend_controller.h"

namespace Durazi {

class ShopPurchaseConfirmationBaseDialogView;
class SongBoxRewardRedemptionView;
class SongPackRewardRedemptionView;

class ShopLandingView final : public SimpleCanvasView {
public:
    engine::Ref<engine::FeedbackSequence> readyAnimator;  // when the list is there
    engine::Ref<engine::ScrollArea> scrollView;           // its content holds the groups
    engine::Ref<RectTransformHeightCache> viewPort;
    EnumDictionary<ShopSection::SectionLayout, engine::Asset<ShopTileGroup>> shopTileGroupPrefabDictionary;
    engine::Ref<ServerLoadingVeil> serverLoadingVeil;
    // The strip of the list that is heard: its middle as a part of the list's window, from the top, and its height.
    float activeStripMidAnchor = .4f, activeStripHeight = 40;
    engine::Ref<engine::SoundSource> previewAudioSource;
    engine::Asset<ShopPurchaseConfirmationBaseDialogView> genericGemSpendingConfirmationDialogPrefab,
        songPackConfirmationDialogPrefab;
    engine::Asset<ShopSongPackDetailDialogView> shopSongPackDetailDialogViewPrefab;
    engine::Asset<SongPackRewardRedemptionView> songPackPurchaseViewPrefab;
    engine::Asset<SongBoxRewardRedemptionView> songBoxPurchaseViewPrefab;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    using Sections = std::vector<engine::Asset<ShopSection>>;
    using Targets = BackendController::ShopOffers;
    using Songs = ShopSongPackDetailDialogView::Songs;
    // Begins with the first target that is in season. Or at the end, and tells how many gems are missing.
    void Initialize(const Sections& sections, std::optional<Targets> targetItems, std::optional<int> requiredGems);
    engine::Task<> ListIsThere() const { return listIsThere_.GetTask(); }

    struct TileGroupData {
        engine::Ref<ShopTileGroup> tileGroup;
        VerticalSpan span;  // from the top of the list
    };
    std::vector<TileGroupData> tileGroupDataList;

    // Asks, and then buys the item, or only the picked songs of a pack.
    void HandleItemClicked(engine::Asset<ShopItem> item, engine::Ref<ShopTile> tile, bool isSingleSongPurchase,
                           Songs pickedSongs, StorePricesData storePrices);

    ViewIdentifier Identifier() const override { return ViewIdentifier::ShopLanding; }
    ControlConfig Controls() const override { return ControlConfig::Back | ControlConfig::CoinCount; }
    engine::Ref<engine::SoundSource> BackgroundAudioSource() override { return previewAudioSource; }
    Durazi::AudioChannelIndexer AudioChannelIndexer() override { return channelIndexer_; }
    Responder* KeyResponder() override;

private:
    class TileKeyResponder;

    // ---- the list
    engine::Task<> LoadItems();
    void InitializeFull(const StorePricesData& storePricesData, int64_t serverTimeTicks);
    bool AddGroup(const ShopSection& section, const StorePricesData& storePricesData, int64_t serverTimeTicks,
                  float top);  // false: nothing of it is for sale now
    void ScrollToStart(int64_t serverTimeTicks);
    void ScrollTo(float offset);  // of the window's top
    void ScrollToShopTile(const ShopTile& tile);
    void MoveFocusTo(const ShopTile& tile);
    void ShowGemsSection();
    void ScrollToGemsSection(int requiredGems);
    void TellMissingGems(int difference);
    void HandleScrollChange();
    void Hear(ShopTileCyclingMusicPreviewer* previewer);

    // ---- purchases. Nothing is asked of the account before the player has confirmed the price.
    using RedemptionResult = RewardRedemptionViewBase::RedemptionResult;
    engine::Task<> HandleDetailButtonClicked(engine::Ref<ShopTile> tile, StorePricesData storePricesData);
    engine::Task<> PurchaseSongPack(engine::Asset<SongPackShopItem> pack, std::vector<std::string> songIds, int price);
    engine::Task<> PurchaseSingles(engine::Asset<SinglesShopItem> single, int price);
    engine::Task<> PurchaseSongBox(engine::Asset<SongBoxShopItem> box, int price);
    engine::Task<bool> Confirm(engine::Asset<ShopPurchaseConfirmationBaseDialogView> dialogTemplate,
                               std::string titleKey, std::string description, int price);
    engine::Task<std::optional<PurchaseSongsResponse>> PurchaseSongs(PurchaseSongsRequest request, int price);
    engine::Task<> Settle(RedemptionResult result, int price);

    Sections shopSections_;
    Targets shopTargetItems_;
    std::optional<int> showRequiredGems_;
    engine::TaskSource<> listIsThere_;

    std::vector<engine::Ref<ShopTile>> tilesForKeyboardNavigation_;
    int tileTargetIndexForKeyboardNavigation_ = 0;  // of the tile last stepped to
    engine::Ref<TileKeyResponder> tileKeyResponder_;

    ShopPreviewMusicCacheController previewMusicCacheController_;
    engine::Ref<ShopTileCyclingMusicPreviewer> activePreviewer_;
    std::shared_ptr<engine::Property<int>> channelIndexer_ = std::make_shared<engine::Property<int>>(1);  // 0: previews
};

}  // namespace Durazi
