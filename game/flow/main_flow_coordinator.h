// The menus of everybody who knows the game: home, the way into a song, and all pages around them.
#pragma once
#include "engine/animation/easing.h"
#include "game/flow/flow_coordinator.h"
#include "game/menus/home/main_landing_view.h"
#include "game/menus/roads/exp_path_view.h"
#include "game/menus/shop/shop_landing_view.h"
#include "game/menus/songs/music_selection_view.h"

namespace Durazi {

class ActivityTrackerView;
class BackgroundGlobe;
class BadgeView;
class DailyRewardView;
class ExperienceCelebrationView;
class GameplaySettingsCalibrationView;
class LatLongCamera;
class LeaderboardView;
class MusicCustomizationView;
class ProfileView;
class SkinsSettingsView;

class MainFlowCoordinator final : public AbstractFlowCoordinator {
public:
    engine::Asset<BackgroundGlobe> backgroundTemplate;  // with the camera that sees it
    engine::vec4 catchCameraBackgroundColor{0}, slashCameraBackgroundColor{0};
    engine::Easing backgroundColorEaseCurve = engine::Easing::InOutQuad;
    float backgroundColorEaseDuration = 0.25f;  // seconds
    engine::Asset<MainLandingView> mainLandingViewTemplate;
    engine::Asset<MusicSelectionView> musicSelectionViewTemplate;
    engine::Asset<MusicCustomizationView> musicCustomizationViewTemplate;
    // Some of these pages may not exist: then no button leads there.
    engine::Asset<ExpPathView> experiencePathViewTemplate;
    engine::Asset<DailyRewardView> dailyRewardViewTemplate;
    engine::Asset<ShopLandingView> shopLandingViewTemplate;
    engine::Asset<ProfileView> profileViewTemplate;
    engine::Asset<LeaderboardView> leaderboardViewTemplate;
    engine::Asset<GameplaySettingsCalibrationView> gameplaySettingsCalibrationViewTemplate;
    engine::Asset<ShopSongPackDetailDialogView> shopSongPackDetailDialogViewTemplate;
    engine::Asset<ExperienceCelebrationView> experienceCelebrationViewTemplate;
    engine::Asset<SkinsSettingsView> skinsSettingsViewTemplate;
    engine::Asset<BadgeView> badgeViewTemplate;
    engine::Asset<ActivityTrackerView> activityTrackerViewTemplate;
    std::vector<engine::Asset<ShopSection>> shopSections;  // in the order of the shop
    void Fields(engine::FieldList&) override;

    engine::Task<> Present(engine::Ref<Durazi::ViewManager> viewManager, SceneTransitionFunc sceneTransitionFunc,
                           bool restoreStates) override;

    // For a reward that has just unlocked the song.
    engine::Task<> ShowFreePlayCustomization(engine::Asset<MusicInfo> musicInfo, GameModeType gameModeType,
                                             BeatmapDifficulty difficulty, engine::Rect initialJacketRect);
    // The shop at one item of its catalogue. Fails when it has none with this id; an empty one opens it at its top.
    engine::Task<> PushShop(std::string shopItemId);

private:
    using Targets = std::optional<ShopLandingView::Targets>;

    // ---- presentation
    void FillCatalogueIndexes() const;
    void ShowBackground();
    engine::Ref<MainLandingView> CreateLandingView(AbstractViewState& parentViewState);
    void CelebrateExperience(MainLandingView& home);
    void WatchConnection();
    engine::Task<> ShowConnectionError(BackendController::ConnectionState state);
    void HandleOfflineStatusButtonClicked();
    static bool IsOffline();

    // ---- the way into a song
    void HandleLandingViewQuickPlayButton();
    engine::Ref<MusicSelectionView> CreateMusicSelectionView();
    void HandleMusicSelectionMusicSelected(const engine::Asset<MusicInfo>& musicInfo,
                                           const engine::Asset<GameModeInfo>& gameModeInfo,
                                           engine::Rect initialJacketRect, bool isFromRandom);
    void PushCustomization(const engine::Asset<MusicInfo>& musicInfo, engine::Rect initialJacketRect, bool showDots,
                           bool isFromRandom);
    void EnterSong(const GameplayConfig& config);
    void SwitchToCalibrationView();
    engine::Task<> HandleUnavailableMusicSelected(engine::Ref<MusicListController> musicListController);
    engine::Task<> HandleSingleSongPurchaseAsync(engine::Ref<MusicListController> musicListController);
    engine::Task<> BuyPickedSongs(engine::Asset<ShopItem> songPack, ShopLandingView::Targets targets,
                                  ShopLandingView::Songs songs, StorePricesData storePrices);

    // ---- the other pages
    engine::Ref<ShopLandingView> CreateShopLandingView(Targets targetItemAndPos, std::optional<int> requiredGems);
    engine::Ref<ExpPathView> CreateExperiencePathView(ExpPathView::Focus initialFocus);
    engine::Task<> HandleShopButtonClickedAsync(Targets targetItemAndPos);
    engine::Task<> HandleExperienceButtonClickedAsync(ExpPathView::Focus initialFocus);
    engine::Task<> SwitchToShopLandingAsync(int requiredGems);
    void HandleShopButtonClicked();
    void HandleExperienceButtonClicked();
    void HandleProfileButtonClicked();
    void HandleLeaderboardClicked();
    void HandleSkinsButtonClicked();
    void HandleDailyRewardButtonClicked();
    void HandleTodayButtonClicked();
    void HandleBadgeButtonClicked();
    struct Door {
        bool needsConnection = true, isTracked = true;  // by analytics
    };
    template <class V>
    engine::Task<> Open(engine::Asset<V> viewTemplate, Door door);
    engine::Task<> PushAndTrack(engine::Ref<View> view);

    std::shared_ptr<MainLandingView::ViewState> mainLandingViewState_;
    engine::Property<engine::vec2> backgroundLatLong_;  // of the camera, in degrees
    engine::Event<> backFromRandomSong_;
    BackendController::ConnectionState shownError_ = BackendController::ConnectionState::Uninitialized;
    bool handlingAsyncViews_ = false;  // a page opens: the guarded buttons do nothing
};

}  // namespace Durazi
