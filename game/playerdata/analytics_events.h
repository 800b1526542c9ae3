// What analytics learns of the players, a function for each event. Choices of upper floors come by their names.
#pragma once
#include "game/content/config/skins.h"
#include "game/core/view_state.h"
#include "game/platform/analytics_manager.h"
#include "game/platform/device_audio_manager.h"
#include "game/playerdata/analytics_properties.h"
#include "game/playerdata/records/daily_missions.h"

namespace Durazi {

// Declarations are enough here, since the functions below take these types by reference. Code that
// looks into them, as the definitions do, has to include the full types itself.
class SinglesShopItem;
class SongBoxShopItem;
class SongPackShopItem;
struct PurchaseSongsResponse;

// ---- the program and its account

struct AnalyticsManagerAppLifeCycle {
    static void TrackAppFirstColdStart();  // once for each installation
    static void TrackAppColdStart();
    static void TrackAppColdStartReady();
    // Also starts the first-open step of the attribution, and hands it the analytics id.
    static void TrackClickWelcomePageStartButton();
};
struct AnalyticsManagerAccount {
    static void TrackAccountLoginFinish(const std::string& loginMethod);  // "apple", "facebook" or "google"
    // Sets the user's login method to "none", as unlinking does.
    static void TrackAccountLogoutFinish();
    static void TrackAccountLink(const std::string& loginMethod);
    static void TrackAccountUnlink();
};
struct AnalyticsManagerAccountRecovery {  // without the code
    static void TrackAccountRecoveryOpenCodeDialog();
    static void TrackAccountRecoveryCopyCode();
    static void TrackAccountRecoveryOpenClaimDialog();
    static void TrackAccountRecoveryClaim();
};
struct AnalyticsManagerAudio {
    // Reports the name of the new kind of device, not which device it is.
    static void TrackAudioOutputDeviceTypeChange(OutputDeviceType outputDeviceType);
};

// Which link or advertisement has led somebody to the game, and how far that person went: each step is told once for
// each installation.
struct AnalyticsManagerBranch {
    // Can be called any number of times: a flag in the player's preferences lets only the first
    // call through. The same holds for the next two.
    static void TrackBranchFirstOpenEventIfNeeded();
    static void TrackBranchActivationIfNeeded();  // after the first song that is no tutorial
    static void TrackBranchPurchaseEventIfNeeded(const AnalyticsManager::Properties& props);
    // Has no flag, so each link that is opened counts. The properties are sent as they come.
    static void TrackOpenBranchDeepLink(const AnalyticsManager::Properties& link);
    // Only devices that the attribution service knows send these.
    static void TellBranchMixpanelIdIfNeeded();
    // The plain way to the attribution service, without a flag and without a product event. The
    // steps above use it.
    static void TrackBranchEventIfNeeded(const std::string& eventName, const AnalyticsManager::Properties& props = {});
};

// ---- the menus

struct AnalyticsManagerDailyReward {
    static void TrackDailyRewardEnter();
    // Sends the mission that was fulfilled along with the reward. The item's time is not reported.
    static void TrackDailyRewardRedeem(const DailyRewardItem& rewardItem);
};
struct AnalyticsManagerExpPath {
    // Mind the order: the cost stands between the two levels.
    static void TrackExpPathSkipLevel(int fromLevel, int gemCost, int targetLevel);
    // Throws std::out_of_range, and sends nothing, when the reward's type has no name.
    static void TrackExpPathRedeemLevelSuccess(int level, bool isPremium, const SimpleReward& reward);
};
struct AnalyticsManagerLeaderboard {
    struct Rank {
        // The position means little without the number of entries, so both are reported together.
        int rankPosition, numLeaderboardEntries;
    };
    static void TrackLeaderboardTypeSwitch(const std::string& type);
    static void TrackLeaderboardFinish(float viewDuration);  // seconds
    // Writes the ranks to the event and to the user, there with the prefix "user_".
    static void TrackUserLastRank(Rank stars, Rank calories);
};
struct AnalyticsManagerMainLanding {
    static void TrackMainLandingClickQuickPlay();
    static void TrackMainLandingClickShop();
    static void TrackMainLandingClickLeaderboard();
    static void TrackMainLandingClickProfile();
    static void TrackMainLandingClickExperience();
};
struct AnalyticsManagerMusicList {
    static void TrackMusicCustomizationStartSong(const GameplayConfig& gameplayConfig);
    // Takes only the song, since no play has been set up at this point; no chart or number of
    // players is reported.
    static void TrackUserTapLockedMusic(const MusicInfo& musicInfo);
};
struct AnalyticsManagerOnboarding {
    // The settings have events of their own for language and character, so the first choice and a
    // later change can be told apart.
    static void TrackOnboardingFinishLanguageSettings(const std::string& locale);
    static void TrackOnboardingFinishCharacterSettings(AvatarType avatarType);
    static void TrackOnboardingFocusOnGameMode(GameModeType type);
    static void TrackOnboardingStartTutorial(GameModeType type);
    // The name identifies the tooltip, and the text is sent along with it as given.
    static void TrackTooltipDisplay(const std::string& nameForAnalytics, const std::string& text);
};
struct AnalyticsManagerProfile {
    static void TrackProfileStatsModeButtonClick();
    static void TrackProfileNameEditingButtonClick();
    static void TrackProfileAvatarEditingButtonClick();
    // The name that is passed in is itself part of the event.
    static void TrackProfileNameEditingFinish(const std::string& name);
    static void TrackProfileAvatarEditingFinish(const std::string& profilePicId);
};
struct AnalyticsManagerRating {
    static void TrackProfileRatingDescriptionClick();
};
struct AnalyticsManagerSettings {
    static void TrackFinishLanguageSettings(const std::string& locale);
    static void TrackFinishCharacterSettings(AvatarType avatarType);
    static void TrackFinishCalibrationSettings(float delay);
    static void TrackContactEnter();
    static void TrackContactEmail();
    static void TrackSocialMediaButtonClick(const std::string& type, const std::string& url);
    // Call it before events that should count for the account, since it also switches the
    // identity.
    static void TrackPlayFabLogin(const std::string& playFabId);  // the events after it belong to this account
};
// Purchases with gems. The prices are those that the player was asked for.
struct AnalyticsManagerShop {
    // A click is no purchase: it sends its own event and leaves the attribution alone.
    static void TrackShopItemClick(const ShopItem& shopItem, int price);
    static void TrackShopPurchaseSongBox(const SongBoxShopItem& item, int price);
    static void TrackShopPurchaseSongSingles(const SinglesShopItem& item, int price);
    // Gives one event for the full pack, or one for each song when the response holds another
    // number of songs than the pack.
    static void TrackShopPurchaseSongPack(const SongPackShopItem& item, int price,
                                          const PurchaseSongsResponse& rawServerResponse);
    // The common end of the purchase functions above. It expects finished properties and adds
    // nothing to them.
    static void TrackPurchaseEventIfNeeded(const AnalyticsManager::Properties& props);
};
struct AnalyticsManagerSkinSystem {
    static void TrackSkinPickHat(HatSkinType hatSkinType);
    static void TrackSkinPickFace(FaceSkinType faceSkinType);
    static void TrackSkinPickSlashScene(SlashSceneType slashSceneType);
    static void TrackSkinPickCatchScene(CatchSceneType catchSceneType);
    static void TrackSkinPickAvatar(AvatarType avatarType);
    // The pick functions above end here. The type string goes into the event's name and into the
    // property keys, so it should be in lower case with underscores like theirs.
    static void TrackSkinSystemPick(const std::string& typeString, const std::string& valueString);
    static void TrackSkinSystemViewFinish(float viewDuration);  // seconds
};
struct AnalyticsManagerStarPath {
    // The order of the arguments matters: the first is the type that the player took, the second
    // the one left behind.
    static void TrackShardBoxChoicePick(BeatmapDifficulty pickedShardType, BeatmapDifficulty notPickedShardType);
    static void TrackStarRoadRedeemReward(const RoadReward& reward, bool isBonus, int starTarget);
};
struct AnalyticsManagerSurvey {
    // The options are free strings. Each becomes a key of its own, so a new option needs no change
    // here.
    static void TrackSurveyFinish(float seconds, const std::vector<std::string>& chosenOptions);
};
struct AnalyticsManagerTopLevel {
    // Both are plain strings, the button first and then the view in which it was clicked.
    static void TrackTopLevelControlButtonClick(const std::string& buttonKind, const std::string& currentViewName);
};
struct AnalyticsManagerViewNavigation {
    static void TrackEnterGame(const GameplayConfig& gameplayConfig);
    // Reports the view by the name of its identifier, so renaming an enumerator may change what is
    // sent.
    static void TrackViewNavigation(ViewIdentifier viewIdentifier);
};

// ---- the way into a song

struct AnalyticsManagerSetup {
    static void TrackStartSetup(const GameplayConfig& gameplayConfig);
    static void TrackFinishSetupSuccessfully(const GameplayConfig& gameplayConfig);
    // The seconds belong to fromState.
    static void TrackStayInSetupState(const std::string& fromState, const std::string& toState, float seconds);
    static void TrackVisitSetupTipsPage();
    // Takes the value after the change.
    static void TrackHeightSetupPageDontShowThisValueChanged(bool newValue);
    static void TrackSetupCameraPermission(bool hasPermission);
};

}  // namespace Durazi
