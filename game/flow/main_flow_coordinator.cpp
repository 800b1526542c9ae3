// How the main flow begins, and what it tells of the connection.
#include "game/flow/main_flow_coordinator.h"

#include "engine/ui/button.h"
#include "game/core/localization.h"
#include "game/flow/application_hooks.h"
#include "game/menus/home/daily_reward_view.h"
#include "game/menus/profile/activity_tracker_view.h"
#include "game/menus/profile/badge_view.h"
#include "game/menus/profile/leaderboard_view.h"
#include "game/menus/profile/profile_view.h"
#include "game/menus/results/experience_celebration_view.h"
#include "game/menus/rewards/song_box_reward_view.h"
#include "game/menus/settings/gameplay_settings_calibration_view.h"
#include "game/menus/skins/skins_settings_view.h"
#include "game/menus/songs/music_customization_view.h"
#include "game/playerdata/analytics_events.h"
#include "game/shell/in_app_link_manager.h"
#include "game/shell/scene_transition_data_passer.h"
#include "game/ui/widgets/background_globe.h"

template struct engine::Registered<Durazi::MainFlowCoordinator>;

namespace Durazi {

using Connection = BackendController::ConnectionState;

void MainFlowCoordinator::Fields(engine::FieldList& f) {
    AbstractFlowCoordinator::Fields(f);
    FIELDS(f, backgroundTemplate, catchCameraBackgroundColor, slashCameraBackgroundColor, backgroundColorEaseCurve,
           backgroundColorEaseDuration, mainLandingViewTemplate, musicSelectionViewTemplate,
           musicCustomizationViewTemplate, Optional(experiencePathViewTemplate), Optional(dailyRewardViewTemplate),
           Optional(shopLandingViewTemplate), Optional(profileViewTemplate), Optional(leaderboardViewTemplate),
           Optional(gameplaySettingsCalibrationViewTemplate), Optional(shopSongPackDetailDialogViewTemplate),
           Optional(experienceCelebrationViewTemplate), Optional(skinsSettingsViewTemplate),
           Optional(badgeViewTemplate), Optional(activityTrackerViewTemplate), shopSections);
}

engine::Task<> MainFlowCoordinator::Present(engine::Ref<Durazi::ViewManager> viewManager,
                                            SceneTransitionFunc sceneTransitionFunc, bool restoreStates) {
    co_await AbstractFlowCoordinator::Present(viewManager, std::move(sceneTransitionFunc), restoreStates);
    const auto transaction = viewManager->CreateTransaction();  // only the last page becomes active
    auto& player = *PlayerDataManager::Instance();
    FillCatalogueIndexes();
    SongBoxRewardRedemptionViewBase::SongChosen.Add(
        *this, [this](auto song, GameModeType mode, BeatmapDifficulty difficulty, engine::Rect cover) {
            ShowFreePlayCustomization(std::move(song), mode, difficulty, cover).Forget();
        });
    InAppLinkManager::Instance()->ShopRequested.Add(
        *this, [this](const std::string& shopItemId) { PushShop(shopItemId).Forget(); });
    const engine::Ref home = CreateLandingView(player.appViewState);
    ShowBackground();
    if (player.BackendController().connectionStateProperty.Get() == Connection::Connected)
        player.BackendController().CheckUpdates().Forget();
    co_await engine::NextFrame();

    co_await viewManager->PushView(home, !restoreStates);
    if (DeepLinkManager::Instance()->IsDeepLinkActivated())
        mainLandingViewState_->SetNextViewState(std::make_shared<MusicSelectionView::ViewState>());
    auto top = ViewIdentifier::MainLanding;
    if (mainLandingViewState_->HasValidNextViewStateOrClear(ViewIdentifier::MusicSelection)) {
        top = ViewIdentifier::MusicSelection;
        co_await viewManager->PushView(CreateMusicSelectionView(), !restoreStates);
    }
    AnalyticsManagerViewNavigation::TrackViewNavigation(top);
    CelebrateExperience(*home);
    WatchConnection();
}

void MainFlowCoordinator::FillCatalogueIndexes() const {
    std::map<std::string, BackendController::ShopOffers> offersBySong;
    std::map<std::string, std::vector<engine::Asset<ShopItem>>> itemsById;
    for (auto& section : shopSections) {
        for (auto& item : section->GetValidItems()) {
            itemsById[item->ItemId()].push_back(item);
            if (auto pack = std::dynamic_pointer_cast<const SongPackShopItem>(item))
                for (int i = 0; auto& song : pack->musicInfoIds) offersBySong[song].emplace_back(item, i++);
            else if (auto single = std::dynamic_pointer_cast<const SinglesShopItem>(item))
                offersBySong[single->musicId].emplace_back(item, 0);
        }
    }
    auto& account = PlayerDataManager::Instance()->BackendController();
    account.musicInfoIdToItemsAndPosProperty.Set(std::move(offersBySong));
    account.itemIdToItemsProperty.Set(std::move(itemsById));
}

// ---- the globe behind the pages

static int PresetOf(GameModeType mode) {
    if (mode == GameModeType::Catch) return 0;
    if (mode == GameModeType::Slash) return 1;
    throw std::out_of_range("gameModeType");
}

void MainFlowCoordinator::ShowBackground() {
    engine::Ref globe = engine::Instantiate(*backgroundTemplate, *GetNode().Parent());
    engine::Ref place = globe->GetNode().Get<LatLongCamera>();
    engine::Ref camera = globe->GetNode().GetInTree<engine::Camera>().front();
    auto& mode = PlayerDataManager::Instance()->appViewState.selectedGameMode;

    engine::ForEach(*this, backgroundLatLong_.Values(), [globe, place](engine::vec2 latLong) {
        place->SetLatLongDegrees(latLong);
        globe->SetLongitude(latLong.y);
    }).Forget();
    engine::ForEach(*this, engine::Latest(mainLandingViewState_->isActive.Values(), mode.Values()),
                    [globe](const std::tuple<bool, GameModeType>& now) {
                        const auto& [isHomeActive, selected] = now;
                        globe->SetPresetIndex(isHomeActive ? -1 : PresetOf(selected));
                    })
        .Forget();
    const std::array colors = {catchCameraBackgroundColor, slashCameraBackgroundColor};
    auto wanted =
        engine::Map(mode.Values(), [colors](GameModeType selected) { return colors[size_t(PresetOf(selected))]; });
    const auto curve = [easing = backgroundColorEaseCurve](float part) { return engine::Eased(easing, part); };
    const auto blend = [](engine::vec4 from, engine::vec4 to, float part) { return from + (to - from) * part; };
    engine::ForEach(*this, engine::Ease(std::move(wanted), curve, backgroundColorEaseDuration, blend),
                    [camera](engine::vec4 color) { camera->background = color; })
        .Forget();
}

// ---- home

engine::Ref<MainLandingView> MainFlowCoordinator::CreateLandingView(AbstractViewState& parentViewState) {
    const engine::Ref view = NewView(mainLandingViewTemplate);
    mainLandingViewState_ = view->Initialize(parentViewState, backgroundLatLong_);
    const std::pair<engine::Ref<engine::Button>, bool> doors[] = {
        {view->leaderboardButton, leaderboardViewTemplate != nullptr},
        {view->shopButton, shopLandingViewTemplate != nullptr},
        {view->dailyRewardButton, dailyRewardViewTemplate != nullptr},
        {view->todayButton, activityTrackerViewTemplate != nullptr},
        {view->skinsButton, skinsSettingsViewTemplate != nullptr},
        {view->badgeButton, badgeViewTemplate != nullptr}};
    for (auto& [button, leadsSomewhere] : doors) button->GetNode().SetActive(leadsSomewhere);
    if (!profileViewTemplate) HideInBar(ControlConfig::MiniProfile);
    if (!experiencePathViewTemplate) HideInBar(ControlConfig::Experience);

    view->QuickPlayClicked.Add(*this, [this] { HandleLandingViewQuickPlayButton(); });
    view->CoinCountButtonClicked.Add(*this, [this] { HandleShopButtonClicked(); });
    view->ShopClicked.Add(*this, [this] { HandleShopButtonClicked(); });
    view->ProfileClicked.Add(*this, [this] { HandleProfileButtonClicked(); });
    view->ExperienceClicked.Add(*this, [this] { HandleExperienceButtonClicked(); });
    view->LeaderboardClicked.Add(*this, [this] { HandleLeaderboardClicked(); });
    view->DailyRewardButtonClicked.Add(*this, [this] { HandleDailyRewardButtonClicked(); });
    view->TodayButtonClicked.Add(*this, [this] { HandleTodayButtonClicked(); });
    view->OfflineStatusButtonClicked.Add(*this, [this] { HandleOfflineStatusButtonClicked(); });
    view->BadgeButtonClicked.Add(*this, [this] { HandleBadgeButtonClicked(); });
    view->SkinsButtonClicked.Add(*this, [this] { HandleSkinsButtonClicked(); });
    return view;
}

void MainFlowCoordinator::CelebrateExperience(MainLandingView& home) {
    const auto result = SceneTransitionDataPasser::Instance()->PopGameplayResult();
    const bool isLevelKnown =
        PlayerDataManager::Instance()->BackendController().rewardJourneyConfigsProperty.Get() != nullptr;
    if (!result || result->experienceGained < 1 || !isLevelKnown || !experienceCelebrationViewTemplate) return;
    home.celebration = engine::Instantiate(*experienceCelebrationViewTemplate, ViewManager()->GetNode());
    home.celebration->Initialize(result->experienceGained, true, true);
    home.celebration->Play(ViewManager());
}

// ---- the connection

bool MainFlowCoordinator::IsOffline() {
    return !PlayerDataManager::Instance()->HasInternetConnectivity();
}

void MainFlowCoordinator::WatchConnection() {
    shownError_ = Connection::Uninitialized;
    auto& connection = PlayerDataManager::Instance()->BackendController().connectionStateProperty;
    engine::ForEach(*this, engine::Distinct(connection.Values()), [this](Connection state) {
        const bool isError = state == Connection::Error || state == Connection::SteamError;
        if (isError && std::exchange(shownError_, state) != state) ShowConnectionError(state).Forget();
    }).Forget();
}
// Goes by itself when the connection is back.
engine::Task<> MainFlowCoordinator::ShowConnectionError(Connection state) {
    const auto isBack = PlayerDataManager::Instance()->BackendController().WaitForConnectedState(engine::EndOf(*this));
    co_await engine::Until([manager = ViewManager()] { return !manager->IsInTransition(); });
    const bool isBuying = dynamic_cast<RewardRedemptionViewBase*>(&ViewManager()->TopView());  // which will say more
    if (isBack.IsDone() || isBuying || ViewManager()->IsTopViewModal()) co_return;
    const std::string key = state == Connection::SteamError ? "steam_offline_status_dialog" : "offline_status_dialog";
    const engine::Ref dialog = engine::Instantiate(*ViewManager()->dialogViewTemplate, ViewManager()->GetNode());
    dialog->Initialize({.title = TableNameMethods::GetLocalizedString(key + "_title"),
                        .description = TableNameMethods::GetLocalizedString(key + "_text"),
                        .proceedButtonText = ""},
                       true);
    dialog->SetViewOrder(300);
    co_await ViewManager()->PushModalView(dialog);
    if (co_await engine::FirstOf(dialog->Answer(), isBack) == 1) (void)co_await dialog->Withdraw();
}
void MainFlowCoordinator::HandleOfflineStatusButtonClicked() {
    if (handlingAsyncViews_) return;
    ShowConnectionError(PlayerDataManager::Instance()->BackendController().connectionStateProperty.Get()).Forget();
}

}  // namespace Durazi
