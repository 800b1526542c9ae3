// samples/shop: the shop with gems that nobody keeps. S offers a single song out of a pack, G sends a gem to the
// counter.
#include "engine/input/input.h"
#include "game/devtools/samples/sample_account.h"
#include "game/menus/shop/gems_celebration_modal_view.h"
#include "game/menus/shop/shop_landing_view.h"
#include "game/menus/shop/shop_purchase_dialogs.h"
#include "game/shell/view_manager.h"

namespace Durazi {

// Sells by the rules of every account, from one in memory.
class SampleShopAccount final : public LocalBackendController {
public:
    // The base takes a copy of configs and is built first, so the move into rules_ has to come
    // last.
    explicit SampleShopAccount(engine::Asset<SharedConfigs> configs)
        : LocalBackendController(configs), rules_{std::move(configs), nullptr} {}

    // Sets the gem count and adds the songs to those already there. Each song goes into the
    // inventory, which is part of the account that the rules work on, and into the unlock data.
    // The property is set last, so that whoever follows it gets the finished account.
    void Give(int gems, const std::vector<std::string>& songs) {
        account_.coinCount = gems;
        for (auto& id : songs) {
            account_.inventory[BeatmapUnlockData::ItemIdOf(id)] = 1;
            beatmapUnlockDataProperty.Get()->AddUnlockedSong(id);
        }
        playerServerDataProperty.Set(account_.ToServerData(remoteId));
    }
    engine::Task<PurchaseSongsResponse> PurchaseSongs(PurchaseSongsRequest request, ErrorCallback) override {
        co_return rules_.PurchaseSongs(request, account_);
    }
    engine::Task<PurchaseSongBoxResponse> PurchaseSongBox(PurchaseSongBoxRequest request, ErrorCallback) override {
        co_return rules_.PurchaseSongBox(request, account_);
    }

private:
    AccountRules rules_;
    Account account_;
};

class ShopSample final : public engine::Component {
public:
    engine::Ref<ViewManager> views;
    engine::Asset<ShopLandingView> shop;
    engine::Asset<SingleSongPurchaseDialogView> singleSongDialog;
    engine::Asset<SongPackShopItem> pack;  // that the song is in
    engine::Asset<GemParticlesConfig> gem;
    std::vector<engine::Asset<ShopSection>> sections;
    int gems = 400;
    std::vector<std::string> ownedSongs;
    void Fields(engine::FieldList& f) override {
        FIELDS(f, views, shop, singleSongDialog, pack, gem, sections, gems, ownedSongs);
    }

    void OnStart() override { Open().Forget(); }
    void OnUpdate() override {
        // Keys count for nothing during a transition, so no dialog is opened and TopView is not
        // asked for halfway through one.
        if (views->IsInTransition()) return;
        if (engine::Inputs().WentDown(engine::Key::S)) OfferOneSong().Forget();
        if (engine::Inputs().WentDown(engine::Key::G)) SendGem();
    }

private:
    engine::Task<> Open() {
        auto& account = UseSampleAccount<SampleShopAccount>(*this);
        // The order matters: UseSampleAccount has put in the unlock data that Give writes to, and
        // the gems are there before the page is made.
        co_await account.WaitForConnectedState(engine::EndOf(*this));
        account.Give(gems, ownedSongs);
        auto& page = Instantiate(*shop, views->GetNode());
        page.Initialize(sections, {}, {});
        co_await views->PushView(page);
    }
    engine::Task<> OfferOneSong() {
        auto& dialog = Instantiate(*singleSongDialog, views->GetNode());
        // The pack needs at least one song, as front() takes the first. Initialize is not awaited,
        // so the dialog goes up while its task may still run.
        dialog.Initialize(pack->GetMusicInfos().front(), {{pack, 0}}).Forget();
        co_await views->ShowDialogView(dialog);
    }
    // Only the effect: the account's gems stay as they are. It hangs on the top page's node and
    // gets its two ends, that page's place and the coin icon, before the animation starts.
    void SendGem() {
        engine::Node& page = views->TopView().GetNode();
        auto& effect = Instantiate(*gem, page);
        effect.SetDestination(page.WorldPosition(), views->controlPanel->CoinIconWorldPos());
        effect.PlayEntryAnimation().Forget();
    }
};

}  // namespace Durazi

template struct engine::Registered<Durazi::ShopSample>;
