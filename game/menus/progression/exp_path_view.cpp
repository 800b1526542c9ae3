#include "game/menus/progression/exp_path_view.h"

#include "engine/objects/library.h"
#include "game/content/config/game_configs_manager.h"
#include "game/core/localization.h"
#include "game/shell/view_manager.h"

template struct engine::Registered<Durazi::ExpPathView>;

namespace Durazi {

static BackendController& Account() {
    return PlayerDataManager::Instance()->BackendController();
}
static const ExpPathConfig& Path() {
    return Account().rewardJourneyConfigsProperty.Get()->expPathConfig;
}
static const SimpleReward& RewardOf(PlayerDataManager::ExpPathLevel level) {
    const auto& block = Path().blocks[size_t(level.blockIndex)];
    return level.isPremium ? block.premiumReward : block.standardReward;
}
static bool IsReached(int blockIndex) {
    return Account().playerServerDataProperty.Get().Experience() >= Path().blocks[size_t(blockIndex)].expCount;
}
static bool IsRedeemed(PlayerDataManager::ExpPathLevel level) {
    const RewardJourneyData& journey = *Account().rewardJourneyDataProperty.Get();
    const auto& redeemed =
        level.isPremium ? journey.redeemedExpPathPremiumBlocks : journey.redeemedExpPathStandardBlocks;
    return redeemed.Contains(Path().blocks[size_t(level.blockIndex)].blockId);
}

void ExpPathView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, list);
}

void ExpPathView::Initialize(Focus initialFocus) {
    std::vector<ListPage::Row> rows;
    std::optional<int> first;
    for (int i = 0; i < int(Path().blocks.size()); ++i) {
        for (const bool isPremium : {false, true}) {
            const Level level{i, isPremium};
            if (RewardOf(level).rewardType == SimpleRewardType::None) continue;
            const bool isWanted = initialFocus ? level == *initialFocus : !IsRedeemed(level);
            if (isWanted && !first) first = int(rows.size());
            rows.push_back({[this, level] { return ContentOf(level); }, [this, level] { return Press(level); }});
        }
    }
    list->SetRows(std::move(rows), first.value_or(0));
    engine::ForEach(*this, Account().playerServerDataProperty.Changes(), [this](auto&) { list->Refresh(); }).Forget();
}

ListPageRow::Content ExpPathView::ContentOf(Level level) const {
    const auto text = [](const char* key) { return TableNameMethods::GetLocalizedString(key); };
    const auto& configs = *GameConfigsManager::Instance();
    const SimpleReward& reward = RewardOf(level);
    ListPageRow::Content content;
    content.title = text("menu_level") + " " + std::to_string(level.blockIndex + 1);
    if (reward.rewardType == SimpleRewardType::Song) {
        const auto song = configs.musicMenuData.ResolveMusicInfo(reward.rewardId);
        content.picture = song->GetMusicJacket();
        content.detail = song->GetLocalizedMusicName(Localization::Instance().selectedLocale.Get());
    } else {
        content.picture = engine::Content().Load<engine::Texture>("pictures/gem");
        content.detail = TableNameMethods::GetLocalizedString("reward_gems_count", reward.GemsCount());
    }
    const bool isReached = IsReached(level.blockIndex), isRedeemed = IsRedeemed(level);
    content.action = text(isRedeemed  ? "daily_reward_claimed"
                          : isReached ? "daily_reward_claim"
                                      : "exp_path_reward_locked_button_text");
    content.isOpen = !isRedeemed;
    return content;
}

engine::Task<> ExpPathView::Press(Level level) {
    if (!IsReached(level.blockIndex)) co_return co_await Skip(level.blockIndex);
    const int blockId = Path().blocks[size_t(level.blockIndex)].blockId;
    const auto response = co_await Account().ExpPathRedeemLevel(level.blockIndex, blockId, level.isPremium);
    if (response)
        PlayerDataManager::Instance()->OnRedeemSimpleReward(response->reward);
    else
        co_await Manager()->ShowGeneralFailureDialog();
}

engine::Task<> ExpPathView::Skip(int blockIndex) {
    const auto text = [](const char* key) { return TableNameMethods::GetLocalizedString(key); };
    const auto& account = Account().playerServerDataProperty.Get();
    const int price = Path().CalculateRequiredGems(account.Experience(), blockIndex).gems;
    const int missing = price - account.CoinCount();
    const auto answer = co_await Manager()->ShowOkOrCancelLoadingDialog(
        {.title = text("exp_path_skip_level_title"),
         .description = text("exp_path_skip_level_description"),
         .proceedButtonText = missing > 0 ? text("exp_path_skip_level_buy_gems_button")
                                          : TableNameMethods::GetLocalizedString("reward_gems_count", price)});
    if (answer != DialogView::ActionButton::Proceed) co_return;
    if (missing > 0) co_return SwitchToShopLandingRequested.Raise(missing);
    if (co_await Account().ExpPathSkipLevel(blockIndex))
        PlayerDataManager::Instance()->OnSpendingGems(price);
    else
        co_await Manager()->ShowGeneralFailureDialog();
}

}  // namespace Durazi
