// What stays of a page while another one covers it, or while a song is played: the way back to it.
#pragma once
#include <initializer_list>
#include <memory>

#include "engine/async/task.h"

namespace Durazi {

// Every page and dialog. Analytics sends these names; the gaps keep the numbers of the others.
enum class ViewIdentifier {
    Invalid = -1,
    Empty,
    WelcomeBackgroundMusic,
    WelcomeScreen,
    ModeSelection,
    MusicSelection,
    MusicCustomization,
    AchievementsDrillIn,
    GameSummary,
    ChapterSummaryOverlay,
    MainLanding,
    ShopLanding,
    ShopSongPackDetail,
    Leaderboard,
    BookLanding,
    ChapterGraph,
    NumPlayerSelection,
    GameModeSelection,
    OnBoardingGameModeSelection,
    OnBoardingGameModeIntroduction,
    OnBoardingSettingsLanguageSelection,
    OnBoardingSettingsCharacterSelection,
    OnBoardingProfileNameEditing,
    OnBoardingProfilePicEditing,
    SettingsRoot,
    SettingsCredits,
    SettingsCalibration,
    SettingsGameplay,
    SettingsPerformance,
    SettingsLanguageSelection,
    SettingsSetupTips,
    SettingsCameraInput,
    ExperienceRoad,
    StarRoad,
    RewardRedemption,
    Dialog,
    GameModeIntroDialog,
    WhatsNewDialog,
    TaSurveyDialog = 38,
    ConnectToPhoneDialog = 41,
    PreviewerMain = 43,
    DebugSettings,
    ServerLoading,
    DailyReward,
    AccountRecovery,
    Account,
    LoginView,
    Profile,
    ProfileNameEditing,
    ProfilePicEditing,
    SkinSelection,
    Badge,
    ActivityTracker
};

// One page's state, and that of the page that was opened on top of it.
class AbstractViewState {
public:
    AbstractViewState() = default;
    AbstractViewState(const AbstractViewState&) = delete;
    virtual ~AbstractViewState() { Dispose(); }

    virtual Durazi::ViewIdentifier ViewIdentifier() const = 0;  // of the page that it restores

    // Ends the work that belongs to the page, and to all pages that were opened on top of it.
    void Dispose();
    engine::CancelToken CancellationToken() const { return tokenSource_.GetTask(); }

    const std::shared_ptr<AbstractViewState>& NextViewState() const { return nextViewState_; }
    void SetNextViewState(std::shared_ptr<AbstractViewState> next);  // disposes the old one

    // Is the next page this one? Any other is forgotten.
    bool HasValidNextViewStateOrClear(Durazi::ViewIdentifier identifier);
    // Which of these it is; Invalid: none.
    Durazi::ViewIdentifier HasValidNextViewStateOrClear(std::initializer_list<Durazi::ViewIdentifier> identifiers);
    // For a page that opens: the next state if it is this page's, else a new one.
    template <class State>
    std::shared_ptr<State> AdoptNextViewState(Durazi::ViewIdentifier identifier) {
        if (!HasValidNextViewStateOrClear(identifier)) SetNextViewState(std::make_shared<State>());
        return std::static_pointer_cast<State>(nextViewState_);
    }

private:
    engine::CancelSource tokenSource_;
    std::shared_ptr<AbstractViewState> nextViewState_;
};

}  // namespace Durazi
