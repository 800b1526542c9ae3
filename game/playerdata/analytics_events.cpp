#include "game/playerdata/analytics_events.h"

#include <numeric>

#include "game/playerdata/player_data_manager.h"

namespace Durazi {

using Properties = AnalyticsManager::Properties;

static void Track(const std::string& name, const Properties& properties = {}) {
    AnalyticsManager::Instance().TrackEvent(name, properties);
}
template <class E>
static std::string NameOf(E value) {
    return std::string(engine::EnumName(value));
}
Properties AnalyticsPropertiesOf(const GameplayConfig& config) {
    Properties properties{{"music_id", config.musicInfo->id}};
    if (auto* chart = config.GetBeatmapInfo(0)) properties.Add("beatmap_id", chart->id);
    properties.Add("num_of_players", config.numOfPlayers);
    return properties;
}

void AnalyticsManagerAppLifeCycle::TrackAppFirstColdStart() {
    Track("app_first_cold_start");
}
void AnalyticsManagerAppLifeCycle::TrackAppColdStart() {
    Track("app_cold_start");
}
void AnalyticsManagerAppLifeCycle::TrackAppColdStartReady() {
    Track("app_cold_start_ready");
}
void AnalyticsManagerAppLifeCycle::TrackClickWelcomePageStartButton() {
    Track("click_welcome_page_start_button");
}

void AnalyticsManagerBranch::TrackBranchActivationIfNeeded() {
    auto& player = *PlayerDataManager::Instance();
    if (player.PlayerPreference().appState.hasSentBranchActivationEvent) return;
    Track("branch_activation");
    player.ScopedPlayerPreferenceModification(
        [](auto& preference) { preference.appState.hasSentBranchActivationEvent = true; });
}
void AnalyticsManagerBranch::TrackOpenBranchDeepLink(const Properties& link) {
    Track("open_branch_deep_link", link);
}

void AnalyticsManagerDailyReward::TrackDailyRewardEnter() {
    Track("daily_reward_enter");
}

void AnalyticsManagerMusicList::TrackUserTapLockedMusic(const MusicInfo& song) {
    Track("user_tap_locked_music", {{"music_id", song.id}});
}
void AnalyticsManagerMusicList::TrackMusicCustomizationStartSong(const GameplayConfig& config) {
    Track("music_customization_start_song", AnalyticsPropertiesOf(config));
}

void AnalyticsManagerOnboarding::TrackOnboardingFocusOnGameMode(GameModeType gameModeType) {
    Track("onboarding_focus_on_game_mode", {{"game_mode_type", NameOf(gameModeType)}});
}
void AnalyticsManagerOnboarding::TrackOnboardingStartTutorial(GameModeType gameModeType) {
    Track("onboarding_start_tutorial", {{"game_mode_type", NameOf(gameModeType)}});
}
void AnalyticsManagerOnboarding::TrackOnboardingFinishLanguageSettings(const std::string& locale) {
    Track("onboarding_finish_language_settings", {{"locale", locale}});
}

void AnalyticsManagerSettings::TrackContactEnter() {
    Track("contact_enter");
}
void AnalyticsManagerSettings::TrackContactEmail() {
    Track("contact_email");
}
void AnalyticsManagerSettings::TrackFinishLanguageSettings(const std::string& locale) {
    Track("finish_language_settings", {{"locale", locale}});
}
void AnalyticsManagerSettings::TrackSocialMediaButtonClick(const std::string& type, const std::string& url) {
    Track("social_media_button_click", {{"type", type}, {"url", url}});
}

void AnalyticsManagerSetup::TrackStartSetup(const GameplayConfig& gameplayConfig) {
    Track("start_setup", AnalyticsPropertiesOf(gameplayConfig));
}
void AnalyticsManagerSetup::TrackFinishSetupSuccessfully(const GameplayConfig& gameplayConfig) {
    Track("finish_setup_successfully", AnalyticsPropertiesOf(gameplayConfig));
}
void AnalyticsManagerSetup::TrackStayInSetupState(const std::string& fromState, const std::string& toState,
                                                  float seconds) {
    Properties stay;
    stay.Set("from_state", fromState);
    stay.Set("to_state", toState);
    stay.Set("from_state_stay_duration", seconds);
    Track("stay_in_setup_state", stay);
}
void AnalyticsManagerSetup::TrackVisitSetupTipsPage() {
    Track("visit_setup_tips_page");
}
void AnalyticsManagerSetup::TrackHeightSetupPageDontShowThisValueChanged(bool newValue) {
    Properties change;
    change.Set("new_value", newValue);
    Track("height_setup_page_dont_show_this_value_change", change);
}

static void AddItem(Properties& properties, const ShopItem& item, int price) {
    properties.Add("template_type", NameOf(item.templateType()));
    properties.Add("price_type", NameOf(item.price.currency));
    properties.Add("price_count", price);
    properties.Add("item_id", item.ItemId());
}
static void TrackPurchase(const Properties& purchase) {
    Track("purchase_shop_item", purchase);
    auto& player = *PlayerDataManager::Instance();
    if (player.PlayerPreference().appState.hasSentBranchPurchaseEvent) return;
    Track("branch_purchase", purchase);
    player.ScopedPlayerPreferenceModification(
        [](auto& preference) { preference.appState.hasSentBranchPurchaseEvent = true; });
}
void AnalyticsManagerShop::TrackShopItemClick(const ShopItem& item, int price) {
    Properties click;
    AddItem(click, item, price);
    Track("shop_item_click", click);
}
void AnalyticsManagerShop::TrackShopPurchaseSongPack(const SongPackShopItem& pack, int price,
                                                     const PurchaseSongsResponse& response) {
    const auto& bought = response.musicInfoIds;
    if (bought.size() == pack.musicInfoIds.size()) {
        Properties purchase{{"purchase_type", "song_pack"}, {"song_count", int(bought.size())}};
        AddItem(purchase, pack, price);
        return TrackPurchase(purchase);
    }
    const int count = int(bought.size() - size_t(std::ranges::count(bought, ShopUtils::coverItemId)));
    for (auto& id : bought) {
        if (id == ShopUtils::coverItemId) continue;
        TrackPurchase(
            {{"purchase_type", "song_pack_single"},
             {"price_type", NameOf(pack.price.currency)},
             {"price_count", std::accumulate(response.serverPrices.begin(), response.serverPrices.end(), 0) / count},
             {"item_id", pack.ItemId() + ":" + id}});
    }
}
void AnalyticsManagerShop::TrackShopPurchaseSongSingles(const SinglesShopItem& single, int price) {
    Properties purchase{{"purchase_type", "song_singles"}, {"music_id", single.musicId}};
    AddItem(purchase, single, price);
    TrackPurchase(purchase);
}
void AnalyticsManagerShop::TrackShopPurchaseSongBox(const SongBoxShopItem& box, int price) {
    Properties purchase{{"purchase_type", "song_box"}, {"difficulty", NameOf(box.difficulty)}};
    AddItem(purchase, box, price);
    TrackPurchase(purchase);
}

void AnalyticsManagerStarPath::TrackShardBoxChoicePick(BeatmapDifficulty picked, BeatmapDifficulty notPicked) {
    using enum BeatmapDifficulty;
    const auto prefers = [&](BeatmapDifficulty difficulty) { return picked == difficulty && notPicked != difficulty; };
    Properties choice{{"picked_type", NameOf(picked)}, {"not_picked_type", NameOf(notPicked)}};
    choice.Add("prefer_easy", prefers(Easy));
    choice.Add("prefer_normal", prefers(Normal));
    choice.Add("prefer_hard", prefers(Hard));
    Track("shard_box_choice_pick", choice);
}

void AnalyticsManagerSurvey::TrackSurveyFinish(float seconds, const std::vector<std::string>& chosenOptions) {
    Properties chosen;
    for (std::string option : chosenOptions) {
        std::ranges::transform(option, option.begin(), [](char c) { return char(std::tolower(c)); });
        chosen.Set("survey_" + option, 1);
    }
    AnalyticsManager::Instance().SetUserProperty(chosen, false);
    chosen.Set("survey_duration", seconds);
    Track("survey_finish", chosen);
}

void AnalyticsManagerTopLevel::TrackTopLevelControlButtonClick(const std::string& buttonKind,
                                                               const std::string& currentViewName) {
    // The name is misspelt since the first version, and evaluated so.
    Track("top_level_button_lick", {{"button_kind", buttonKind}, {"current_view_name", currentViewName}});
}

void AnalyticsManagerViewNavigation::TrackEnterGame(const GameplayConfig& gameplayConfig) {
    Track("enter_game", AnalyticsPropertiesOf(gameplayConfig));
}
void AnalyticsManagerViewNavigation::TrackViewNavigation(ViewIdentifier viewIdentifier) {
    Track("view_navigation", {{"view_identifier", NameOf(viewIdentifier)}});
}

}  // namespace Durazi
