/*
 * Turns what players do into named events with key-value properties and hands them to TrackEvent.
 * Some calls also write their facts through SetUserProperty, so that they stay with the user and
 * not just with one event. Songs, charts and goods are described by GetAnalyticsProperties, and
 * enumerators by NameOf. Steps that may be told only once go through TrackOnce, which reads and
 * sets a flag in the player's preferences, so PlayerDataManager's instance has to exist before
 * them. A purchase takes the longest way: a shop function builds its properties,
 * TrackPurchaseEventIfNeeded sends them, and the attribution step behind it sees the first one
 * only.
 */
#include "game/playerdata/analytics_events.h"

#include <charconv>
#include <numeric>

#include "game/core/plain_text.h"
#include "game/playerdata/player_data_manager.h"
#include "game/playerdata/records/player_preference.h"

namespace Durazi {

using AnalyticsExtensions::GetAnalyticsProperties, AnalyticsExtensions::NameOf;
using Properties = AnalyticsManager::Properties;

// ---- the program and its account

void AnalyticsManagerAppLifeCycle::TrackAppFirstColdStart() {
    // Nothing here checks that this start is the first one. The caller has to, since a second call
    // sends the event again.
    TrackEvent("app_first_cold_start");
}
void AnalyticsManagerAppLifeCycle::TrackAppColdStart() {
    TrackEvent("app_cold_start");
}
void AnalyticsManagerAppLifeCycle::TrackAppColdStartReady() {
    TrackEvent("app_cold_start_ready");
}
void AnalyticsManagerAppLifeCycle::TrackClickWelcomePageStartButton() {
    // The click is reported each time. The first-open step behind it runs through TrackOnce and so
    // goes out once, while the id is handed over at each click if attribution is to be set up.
    TrackEvent("click_welcome_page_start_button");
    AnalyticsManagerBranch::TrackBranchFirstOpenEventIfNeeded();
    AnalyticsManagerBranch::TellBranchMixpanelIdIfNeeded();
}

// Login and link write their method here, logout and unlink write "none", so the property follows
// the latest of these four.
static void SetLoginMethod(const std::string& loginMethod) {
    SetUserProperty({{"user_login_method", loginMethod}});
}
void AnalyticsManagerAccount::TrackAccountLoginFinish(const std::string& loginMethod) {
    TrackEvent("account_login_finish", {{"login_method", loginMethod}});
    SetLoginMethod(loginMethod);
}
void AnalyticsManagerAccount::TrackAccountLogoutFinish() {
    TrackEvent("account_logout_finish");
    SetLoginMethod("none");
}
void AnalyticsManagerAccount::TrackAccountLink(const std::string& loginMethod) {
    TrackEvent("account_link_finish", {{"login_method", loginMethod}});
    SetLoginMethod(loginMethod);
}
void AnalyticsManagerAccount::TrackAccountUnlink() {
    TrackEvent("account_unlink_finish");
    SetLoginMethod("none");
}

void AnalyticsManagerAccountRecovery::TrackAccountRecoveryOpenCodeDialog() {
    TrackEvent("account_recovery_open_code_dialog");
}
void AnalyticsManagerAccountRecovery::TrackAccountRecoveryCopyCode() {
    TrackEvent("account_recovery_copy_code");
}
void AnalyticsManagerAccountRecovery::TrackAccountRecoveryOpenClaimDialog() {
    TrackEvent("account_recovery_open_claim_dialog");
}
void AnalyticsManagerAccountRecovery::TrackAccountRecoveryClaim() {
    TrackEvent("account_recovery_claim");
}

void AnalyticsManagerAudio::TrackAudioOutputDeviceTypeChange(OutputDeviceType outputDeviceType) {
    TrackEvent("audio_output_change", {{"audio_output_type", NameOf(outputDeviceType)}});
}

// ---- attribution

static void TrackOnce(bool AppStatePreference::* hasSent, const char* attributionEvent, const char* event,
                      const Properties& props = {}) {
    // hasSent is a pointer to a member, so this one body serves several flags of
    // AppStatePreference: appState.*hasSent is the flag that the caller has named.
    auto& player = *PlayerDataManager::Instance();
    // A flag that is set ends the call before either service hears of the step.
    if (player.PlayerPreference().appState.*hasSent) return;
    // The same step has a name for each service, such as FIRST_OPEN and branch_first_open. The
    // attribution service gets it only if it is to be set up, the product event goes out in either
    // case.
    AnalyticsManagerBranch::TrackBranchEventIfNeeded(attributionEvent, props);
    TrackEvent(event, props);
    // The flag is set last: if one of the calls above throws, it stays unset and the step can be
    // told another time.
    player.ScopedPlayerPreferenceModification([hasSent](auto& preference) { preference.appState.*hasSent = true; });
}
void AnalyticsManagerBranch::TrackBranchFirstOpenEventIfNeeded() {
    TrackOnce(&AppStatePreference::hasSentBranchFirstOpenEvent, "FIRST_OPEN", "branch_first_open");
}
void AnalyticsManagerBranch::TrackBranchActivationIfNeeded() {
    TrackOnce(&AppStatePreference::hasSentBranchActivationEvent, "ACTIVATION", "branch_activation");
}
void AnalyticsManagerBranch::TrackBranchPurchaseEventIfNeeded(const Properties& props) {
    // The props are those of the first purchase that gets here. Later purchases find the flag set,
    // and theirs are dropped.
    TrackOnce(&AppStatePreference::hasSentBranchPurchaseEvent, "PURCHASE", "branch_purchase", props);
}
void AnalyticsManagerBranch::TrackOpenBranchDeepLink(const Properties& link) {
    TrackEvent("open_branch_deep_link", link);
}
void AnalyticsManagerBranch::TellBranchMixpanelIdIfNeeded() {
    // Ties the two services together: attribution requests carry the id by which product analytics
    // knows this user.
    if (DeepLinkAttribution::ShouldSetup())
        DeepLinkAttribution::SetRequestMetadata("$mixpanel_distinct_id", ProductAnalytics::Instance().DistinctId());
}
void AnalyticsManagerBranch::TrackBranchEventIfNeeded(const std::string& eventName, const Properties& props) {
    // This sends whenever it is called. The rule of telling a step once lies in TrackOnce, so a
    // direct call goes around it.
    if (DeepLinkAttribution::ShouldSetup()) DeepLinkAttribution::SendCustomEvent(eventName, props);
}

// ---- rewards

void AnalyticsManagerDailyReward::TrackDailyRewardEnter() {
    TrackEvent("daily_reward_enter");
}
void AnalyticsManagerDailyReward::TrackDailyRewardRedeem(const DailyRewardItem& rewardItem) {
    // The three names are bound by position, in the order in which DailyRewardItem declares its
    // members. Adding a member there stops this line from compiling, and swapping two changes what
    // the names mean. The mission goes out both as the text of ToString and split into its type
    // and numbers.
    const auto& [mission, reward, time] = rewardItem;
    TrackEvent("daily_reward_redeem", {{"item_description", mission.ToString()},
                                       {"item_type", NameOf(mission.type)},
                                       {"x", mission.x},
                                       {"n", mission.nTimes},
                                       {"c", mission.consecutively},
                                       {"reward_type", NameOf(reward.rewardType)},
                                       {"reward_id", reward.rewardId}});
}

// All three are plain ints and the cost stands between the two levels, so the compiler won't
// notice arguments in the wrong order.
void AnalyticsManagerExpPath::TrackExpPathSkipLevel(int fromLevel, int gemCost, int targetLevel) {
    TrackEvent("exp_path_skip_level",
               {{"from_level", fromLevel}, {"target_level", targetLevel}, {"gem_cost", gemCost}});
}
static std::string ToAnalyticsString(SimpleRewardType rewardType) {
    // An empty name means that NameOf has no text for the type. It throws rather than send an
    // event with a blank reward type.
    const std::string name = NameOf(rewardType);
    if (name.empty()) throw std::out_of_range("rewardType");
    return name;
}
// "gems50x2" tells of 50; 0 when it tells of none.
static int GemsCount(const SimpleReward& reward) {
    // Digits in the id of another kind of reward are no gems: a hat with the id "hat7" gives 0,
    // not 7.
    if (reward.rewardType != SimpleRewardType::Gems) return 0;
    const std::string& id = reward.rewardId;
    // In "gems50x2" the first digit is at 4. Without any digit find_first_of gives npos, the
    // largest size_t, and min brings that down to the length, so that the parsing below starts at
    // the end of the string and not beyond it.
    const size_t digits = std::min(id.find_first_of("0123456789"), id.size());
    int count = 0;
    // Parsing stops at the first character that is no digit, so "50x2" gives 50. With nothing to
    // parse, or with a number too large for an int, from_chars leaves count as it was, which is
    // why it starts at 0.
    std::from_chars(id.data() + digits, id.data() + id.size(), count);
    return count;
}
void AnalyticsManagerExpPath::TrackExpPathRedeemLevelSuccess(int level, bool isPremium, const SimpleReward& reward) {
    // ToAnalyticsString runs while the properties are being built, so a reward type without a name
    // throws before anything is sent. gems_count is there for other rewards too, as 0.
    TrackEvent("exp_path_redeem_level_success", {{"level", level},
                                                 {"is_premium", isPremium},
                                                 {"reward_type", ToAnalyticsString(reward.rewardType)},
                                                 {"reward_id", reward.rewardId},
                                                 {"gems_count", GemsCount(reward)}});
}

void AnalyticsManagerStarPath::TrackShardBoxChoicePick(BeatmapDifficulty pickedShardType,
                                                       BeatmapDifficulty notPickedShardType) {
    // A preference needs two different types. Hard picked over Easy sets prefer_hard alone, while
    // Hard offered against Hard leaves all three false, since the player had no real choice.
    const auto prefers = [&](BeatmapDifficulty type) { return pickedShardType == type && notPickedShardType != type; };
    TrackEvent("shard_box_choice_pick", {{"picked_type", NameOf(pickedShardType)},
                                         {"not_picked_type", NameOf(notPickedShardType)},
                                         {"prefer_normal", prefers(BeatmapDifficulty::Normal)},
                                         {"prefer_easy", prefers(BeatmapDifficulty::Easy)},
                                         {"prefer_hard", prefers(BeatmapDifficulty::Hard)}});
}
void AnalyticsManagerStarPath::TrackStarRoadRedeemReward(const RoadReward& reward, bool isBonus, int starTarget) {
    // reward_type is the name of an item identifier here, not of a SimpleRewardType as in the
    // events of the exp path.
    TrackEvent("star_road_redeem_reward", {{"reward_type", NameOf(reward.itemIdentifier)},
                                           {"reward_count", reward.count},
                                           {"is_bonus", isBonus},
                                           {"star_target", starTarget}});
}

// ---- the leaderboard

void AnalyticsManagerLeaderboard::TrackLeaderboardTypeSwitch(const std::string& type) {
    TrackEvent("leaderboard_type_switch", {{"leaderboard_type", type}});
}
void AnalyticsManagerLeaderboard::TrackLeaderboardFinish(float viewDuration) {
    TrackEvent("leaderboard_finish", {{"view_duration", viewDuration}});
}
void AnalyticsManagerLeaderboard::TrackUserLastRank(Rank stars, Rank calories) {
    // Builds the same four values under keys that differ only in their prefix, so the event and
    // the user's properties can't drift apart when a value is added.
    const auto ranks = [&](const std::string& prefix) {
        return Properties{{prefix + "star_rank", stars.rankPosition},
                          {prefix + "star_rank_num_of_users", stars.numLeaderboardEntries},
                          {prefix + "calories_rank", calories.rankPosition},
                          {prefix + "calories_rank_num_of_users", calories.numLeaderboardEntries}};
    };
    // Without a prefix the event has star_rank and its fellows. On the user the same value is
    // called user_star_rank.
    TrackEvent("leaderboard_user_last_rank", ranks(""));
    SetUserProperty(ranks("user_"));
}

// ---- home and the songs

void AnalyticsManagerMainLanding::TrackMainLandingClickQuickPlay() {
    TrackEvent("main_landing_click_quick_play");
}
void AnalyticsManagerMainLanding::TrackMainLandingClickShop() {
    TrackEvent("main_landing_click_shop");
}
void AnalyticsManagerMainLanding::TrackMainLandingClickLeaderboard() {
    TrackEvent("main_landing_click_leaderboard");
}
void AnalyticsManagerMainLanding::TrackMainLandingClickProfile() {
    TrackEvent("main_landing_click_profile");
}
void AnalyticsManagerMainLanding::TrackMainLandingClickExperience() {
    TrackEvent("main_landing_click_experience");
}

void AnalyticsManagerMusicList::TrackMusicCustomizationStartSong(const GameplayConfig& gameplayConfig) {
    // The description covers the song and the number of players, and the chart, book and chapter
    // where the config has them.
    TrackEvent("music_customization_start_song", GetAnalyticsProperties(gameplayConfig));
}
void AnalyticsManagerMusicList::TrackUserTapLockedMusic(const MusicInfo& musicInfo) {
    TrackEvent("user_tap_locked_music", GetAnalyticsProperties(musicInfo));
}

void AnalyticsManagerTopLevel::TrackTopLevelControlButtonClick(const std::string& buttonKind,
                                                               const std::string& currentViewName) {
    // The name is misspelt since the first version, and evaluated so.
    TrackEvent("top_level_button_lick", {{"button_kind", buttonKind}, {"current_view_name", currentViewName}});
}
void AnalyticsManagerViewNavigation::TrackEnterGame(const GameplayConfig& gameplayConfig) {
    TrackEvent("enter_game", GetAnalyticsProperties(gameplayConfig));
}
void AnalyticsManagerViewNavigation::TrackViewNavigation(ViewIdentifier viewIdentifier) {
    TrackEvent("view_navigation", {{"view_identifier", NameOf(viewIdentifier)}});
}

// ---- the first steps

void AnalyticsManagerOnboarding::TrackOnboardingFinishLanguageSettings(const std::string& locale) {
    TrackEvent("onboarding_finish_language_settings", {{"locale", locale}});
}
void AnalyticsManagerOnboarding::TrackOnboardingFinishCharacterSettings(AvatarType avatarType) {
    TrackEvent("onboarding_finish_character_settings", {{"avatar_type", NameOf(avatarType)}});
}
void AnalyticsManagerOnboarding::TrackOnboardingFocusOnGameMode(GameModeType type) {
    TrackEvent("onboarding_focus_on_game_mode", {{"game_mode_type", NameOf(type)}});
}
void AnalyticsManagerOnboarding::TrackOnboardingStartTutorial(GameModeType type) {
    TrackEvent("onboarding_start_tutorial", {{"game_mode_type", NameOf(type)}});
}
void AnalyticsManagerOnboarding::TrackTooltipDisplay(const std::string& nameForAnalytics, const std::string& text) {
    TrackEvent("tooltip_display", {{"name", nameForAnalytics}, {"text", text}});
}

// The options that stand for them have these names in lower case.
void AnalyticsManagerSurvey::TrackSurveyFinish(float seconds, const std::vector<std::string>& chosenOptions) {
    // An option "Friends" becomes survey_friends with the value true. Options that weren't chosen
    // are absent rather than false, so a query has to look for the missing key.
    Properties answers{{"survey_duration", seconds}};
    for (const std::string& option : chosenOptions) answers.Set("survey_" + StringUtils::ToLower(option), true);
    TrackEvent("survey_finish", answers);
    // The user keeps the same keys as the event, the duration included.
    SetUserProperty(answers);
}

// ---- profile and settings

void AnalyticsManagerProfile::TrackProfileStatsModeButtonClick() {
    TrackEvent("profile_stats_mode_button_click");
}
void AnalyticsManagerProfile::TrackProfileNameEditingButtonClick() {
    TrackEvent("profile_name_editing_button_click");
}
void AnalyticsManagerProfile::TrackProfileAvatarEditingButtonClick() {
    TrackEvent("profile_avatar_editing_button_click");
}
void AnalyticsManagerProfile::TrackProfileNameEditingFinish(const std::string& name) {
    TrackEvent("profile_name_editing_finish", {{"name", name}});
}
void AnalyticsManagerProfile::TrackProfileAvatarEditingFinish(const std::string& profilePicId) {
    TrackEvent("profile_avatar_editing_finish", {{"profile_pic_id", profilePicId}});
}
void AnalyticsManagerRating::TrackProfileRatingDescriptionClick() {
    TrackEvent("profile_rating_description_click");
}

void AnalyticsManagerSettings::TrackFinishLanguageSettings(const std::string& locale) {
    TrackEvent("finish_language_settings", {{"locale", locale}});
}
void AnalyticsManagerSettings::TrackFinishCharacterSettings(AvatarType avatarType) {
    TrackEvent("finish_character_settings", {{"avatar_type", NameOf(avatarType)}});
}
void AnalyticsManagerSettings::TrackFinishCalibrationSettings(float delay) {
    TrackEvent("finish_calibration_settings", {{"delay", delay}});
}
void AnalyticsManagerSettings::TrackContactEnter() {
    TrackEvent("contact_enter");
}
void AnalyticsManagerSettings::TrackContactEmail() {
    TrackEvent("contact_email");
}
void AnalyticsManagerSettings::TrackSocialMediaButtonClick(const std::string& type, const std::string& url) {
    TrackEvent("social_media_button_click", {{"type", type}, {"url", url}});
}
void AnalyticsManagerSettings::TrackPlayFabLogin(const std::string& playFabId) {
    // The identity has to change before the event below, or that event would still count for the
    // previous one. Without a hub this step is left out.
    if (auto& hub = AnalyticsManager::Instance()) hub->UpdateUserIdentity(playFabId);
    TrackEvent("playfab_login", {{"playfab_id", playFabId}});
}

// The auto parameter makes this a template, so that each enumeration finds its own overload of
// NameOf. The five pick functions differ only in the type string they pass.
static void TrackSkin(const char* typeString, auto value) {
    AnalyticsManagerSkinSystem::TrackSkinSystemPick(typeString, NameOf(value));
}
void AnalyticsManagerSkinSystem::TrackSkinPickHat(HatSkinType hatSkinType) {
    TrackSkin("hat_skin_type", hatSkinType);
}
void AnalyticsManagerSkinSystem::TrackSkinPickFace(FaceSkinType faceSkinType) {
    TrackSkin("face_skin_type", faceSkinType);
}
void AnalyticsManagerSkinSystem::TrackSkinPickSlashScene(SlashSceneType slashSceneType) {
    TrackSkin("slash_scene_type", slashSceneType);
}
void AnalyticsManagerSkinSystem::TrackSkinPickCatchScene(CatchSceneType catchSceneType) {
    TrackSkin("catch_scene_type", catchSceneType);
}
void AnalyticsManagerSkinSystem::TrackSkinPickAvatar(AvatarType avatarType) {
    TrackSkin("avatar_type", avatarType);
}
void AnalyticsManagerSkinSystem::TrackSkinSystemPick(const std::string& typeString, const std::string& valueString) {
    // The type string is part of the event's name and is also the key of the value. For
    // "hat_skin_type" the event is skin_system_pick_hat_skin_type with the property hat_skin_type,
    // and the user gets user_last_hat_skin_type. Changing the string therefore renames all three.
    TrackEvent("skin_system_pick_" + typeString, {{typeString, valueString}});
    SetUserProperty({{"user_last_" + typeString, valueString}});
}
void AnalyticsManagerSkinSystem::TrackSkinSystemViewFinish(float viewDuration) {
    TrackEvent("skin_system_view_finish", {{"view_duration", viewDuration}});
}

// ---- the shop

void AnalyticsManagerShop::TrackShopItemClick(const ShopItem& shopItem, int price) {
    // The price is handed in separately, because the properties take only the currency from the
    // item itself.
    TrackEvent("shop_item_click", GetAnalyticsProperties(shopItem, price));
}
void AnalyticsManagerShop::TrackPurchaseEventIfNeeded(const Properties& props) {
    // This event goes out for each purchase. The "if needed" concerns the line below, which lets
    // one purchase through for each installation.
    TrackEvent("purchase_shop_item", props);
    AnalyticsManagerBranch::TrackBranchPurchaseEventIfNeeded(props);
}
void AnalyticsManagerShop::TrackShopPurchaseSongBox(const SongBoxShopItem& item, int price) {
    // What is special to this kind of purchase comes first, then the item's template type,
    // currency, price and id are merged in.
    Properties purchase{{"purchase_type", "song_box"}, {"difficulty", NameOf(item.difficulty)}};
    purchase.Merge(GetAnalyticsProperties(item, price));
    TrackPurchaseEventIfNeeded(purchase);
}
void AnalyticsManagerShop::TrackShopPurchaseSongSingles(const SinglesShopItem& item, int price) {
    // music_id names the song, while item_id, which the merge brings in, names the article in the
    // shop.
    Properties purchase{{"purchase_type", "song_singles"}, {"music_id", item.musicId}};
    purchase.Merge(GetAnalyticsProperties(item, price));
    TrackPurchaseEventIfNeeded(purchase);
}
void AnalyticsManagerShop::TrackShopPurchaseSongPack(const SongPackShopItem& item, int price,
                                                     const PurchaseSongsResponse& rawServerResponse) {
    // A copy, because the cover is taken out of the list below and the server's response is const.
    std::vector<std::string> songs = rawServerResponse.musicInfoIds;
    // The response may list the pack's cover among the songs. Left in, it would spoil the
    // comparison of the counts and be reported as a song.
    std::erase(songs, ShopUtils::coverItemId);
    // As many songs as the pack lists: the purchase counts as the whole pack and gives one event
    // with the price that was passed in. Only the counts are compared, not the ids.
    if (songs.size() == item.musicInfoIds.size()) {
        Properties purchase{{"purchase_type", "song_pack"}, {"song_count", int(songs.size())}};
        purchase.Merge(GetAnalyticsProperties(item, price));
        return TrackPurchaseEventIfNeeded(purchase);
    }
    // Otherwise each song gets its own event, and the price comes from the server's list instead
    // of the parameter.
    const auto& prices = rawServerResponse.serverPrices;
    const int sum = std::accumulate(prices.begin(), prices.end(), 0);
    // Each song bears an equal share in whole numbers: prices of 100, 80 and 70 for three songs
    // make 250, so each event says 83 and the remainder of 1 is dropped. With no songs the loop
    // doesn't run, so nothing is divided by zero. The cast keeps the division in int, as size_t
    // would turn it unsigned. The id joins pack and song, as in "PACK:SONG".
    for (auto& song : songs)
        TrackPurchaseEventIfNeeded({{"purchase_type", "song_pack_single"},
                                    {"price_type", NameOf(item.price.currency)},
                                    {"price_count", sum / int(songs.size())},
                                    {"item_id", item.ItemId() + ":" + song}});
}

// ---- the way into a song

void AnalyticsManagerSetup::TrackStartSetup(const GameplayConfig& gameplayConfig) {
    // Start and finish carry the same description of the play, so the two events can be compared
    // field by field.
    TrackEvent("start_setup", GetAnalyticsProperties(gameplayConfig));
}
void AnalyticsManagerSetup::TrackFinishSetupSuccessfully(const GameplayConfig& gameplayConfig) {
    TrackEvent("finish_setup_successfully", GetAnalyticsProperties(gameplayConfig));
}
void AnalyticsManagerSetup::TrackStayInSetupState(const std::string& fromState, const std::string& toState,
                                                  float seconds) {
    // The seconds were spent in fromState, the state that is being left, and not in toState.
    TrackEvent("stay_in_setup_state",
               {{"from_state", fromState}, {"to_state", toState}, {"from_state_stay_duration", seconds}});
}
void AnalyticsManagerSetup::TrackVisitSetupTipsPage() {
    TrackEvent("visit_setup_tips_page");
}
void AnalyticsManagerSetup::TrackHeightSetupPageDontShowThisValueChanged(bool newValue) {
    TrackEvent("height_setup_page_dont_show_this_value_change", {{"new_value", newValue}});
}
void AnalyticsManagerSetup::TrackSetupCameraPermission(bool hasPermission) {
    // Sent for a refusal as well; the flag tells the two apart.
    TrackEvent("setup_camera_permission", {{"has_permission", hasPermission}});
}

}  // namespace Durazi
