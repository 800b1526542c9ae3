// What analytics learns of the players, a function for each event. Choices go by their names.
#pragma once
#include "game/content/config/gameplay_config.h"
#include "game/core/view_state.h"
#include "game/platform/analytics_manager.h"

namespace Durazi {

class ShopItem;
class SinglesShopItem;
class SongBoxShopItem;
class SongPackShopItem;
struct PurchaseSongsResponse;

AnalyticsManager::Properties AnalyticsPropertiesOf(const GameplayConfig& config);

struct AnalyticsManagerAppLifeCycle {
    static void TrackAppFirstColdStart();  // once for each installation
    static void TrackAppColdStart();
    static void TrackAppColdStartReady();
    static void TrackClickWelcomePageStartButton();
};
struct AnalyticsManagerBranch {
    static void TrackBranchActivationIfNeeded();  // after the first song that is no tutorial
    static void TrackOpenBranchDeepLink(const AnalyticsManager::Properties& link);
};
struct AnalyticsManagerDailyReward {
    static void TrackDailyRewardEnter();
};
struct AnalyticsManagerMusicList {
    static void TrackUserTapLockedMusic(const MusicInfo& song);
    static void TrackMusicCustomizationStartSong(const GameplayConfig& config);
};
struct AnalyticsManagerOnboarding {
    static void TrackOnboardingFocusOnGameMode(GameModeType gameModeType);
    static void TrackOnboardingStartTutorial(GameModeType gameModeType);
    static void TrackOnboardingFinishLanguageSettings(const std::string& locale);
};
struct AnalyticsManagerSettings {
    static void TrackContactEnter();
    static void TrackContactEmail();
    static void TrackFinishLanguageSettings(const std::string& locale);
    static void TrackSocialMediaButtonClick(const std::string& type, const std::string& url);
};
struct AnalyticsManagerSetup {
    static void TrackStartSetup(const GameplayConfig& gameplayConfig);
    static void TrackFinishSetupSuccessfully(const GameplayConfig& gameplayConfig);
    static void TrackStayInSetupState(const std::string& fromState, const std::string& toState, float seconds);
    static void TrackVisitSetupTipsPage();
    static void TrackHeightSetupPageDontShowThisValueChanged(bool newValue);
};
// Purchases with gems. The prices are those that the player was asked for.
struct AnalyticsManagerShop {
    static void TrackShopItemClick(const ShopItem& item, int price);
    static void TrackShopPurchaseSongPack(const SongPackShopItem& pack, int price,
                                          const PurchaseSongsResponse& response);
    static void TrackShopPurchaseSongSingles(const SinglesShopItem& single, int price);
    static void TrackShopPurchaseSongBox(const SongBoxShopItem& box, int price);
};
struct AnalyticsManagerStarPath {
    static void TrackShardBoxChoicePick(BeatmapDifficulty picked, BeatmapDifficulty notPicked);
};
struct AnalyticsManagerSurvey {
    static void TrackSurveyFinish(float seconds, const std::vector<std::string>& chosenOptions);
};
struct AnalyticsManagerTopLevel {
    static void TrackTopLevelControlButtonClick(const std::string& buttonKind, const std::string& currentViewName);
};
struct AnalyticsManagerViewNavigation {
    static void TrackEnterGame(const GameplayConfig& gameplayConfig);
    static void TrackViewNavigation(ViewIdentifier viewIdentifier);
};

}  // namespace Durazi
