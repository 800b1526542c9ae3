// The pages around the songs: shop, progress, profile and the like.
#include "game/flow/main_flow_coordinator.h"

#include "engine/base/scoped_flag.h"
#include "game/menus/home/daily_reward_view.h"
#include "game/menus/profile/activity_tracker_view.h"
#include "game/menus/profile/badge_view.h"
#include "game/menus/profile/leaderboard_view.h"
#include "game/menus/profile/profile_view.h"
#include "game/menus/skins/skins_settings_view.h"
#include "game/playerdata/analytics_events.h"

namespace Durazi {

engine::Task<> MainFlowCoordinator::PushAndTrack(engine::Ref<View> view) {
    const ViewIdentifier identifier = view->Identifier();
    co_await ViewManager()->PushView(view);
    AnalyticsManagerViewNavigation::TrackViewNavigation(identifier);
}

// ---- the shop

engine::Ref<ShopLandingView> MainFlowCoordinator::CreateShopLandingView(Targets targetItemAndPos,
                                                                        std::optional<int> requiredGems) {
    const auto view = NewView(shopLandingViewTemplate);
    if (view) view->Initialize(shopSections, std::move(targetItemAndPos), requiredGems);
    return view;
}

void MainFlowCoordinator::HandleShopButtonClicked() {
    if (!handlingAsyncViews_) HandleShopButtonClickedAsync({}).Forget();
}
engine::Task<> MainFlowCoordinator::HandleShopButtonClickedAsync(Targets targetItemAndPos) {
    if (IsOffline()) co_return co_await ViewManager()->ShowOfflineUnavailableDialog();
    const engine::ScopedFlag opening(handlingAsyncViews_);
    if (const auto view = CreateShopLandingView(std::move(targetItemAndPos), {})) co_await PushAndTrack(view);
}

engine::Task<> MainFlowCoordinator::PushShop(std::string shopItemId) {
    const engine::ScopedFlag opening(handlingAsyncViews_);
    ShopLandingView::Targets target = {{nullptr, 0}};
    if (!shopItemId.empty()) {
        auto& items = PlayerDataManager::Instance()->BackendController().itemIdToItemsProperty.Get();
        const auto found = items.find(shopItemId);
        if (found == items.end()) throw std::out_of_range("The shop has no '" + shopItemId + "'");
        if (!found->second.empty()) target.front().first = found->second.front();
    }
    if (const auto view = CreateShopLandingView(target, {})) co_await PushAndTrack(view);
}

engine::Task<> MainFlowCoordinator::SwitchToShopLandingAsync(int requiredGems) {
    const engine::ScopedFlag opening(handlingAsyncViews_);
    if (const auto view = CreateShopLandingView({}, requiredGems)) co_await ViewManager()->ReplaceView(view);
}

// ---- the experience path

engine::Ref<ExpPathView> MainFlowCoordinator::CreateExperiencePathView(ExpPathView::Focus initialFocus) {
    const auto view = NewView(experiencePathViewTemplate);
    if (!view) return nullptr;
    view->Initialize(initialFocus);
    view->SwitchToShopLandingRequested.Add(*this, [this](int missingGems) {
        if (!handlingAsyncViews_) SwitchToShopLandingAsync(missingGems).Forget();
    });
    return view;
}
void MainFlowCoordinator::HandleExperienceButtonClicked() {
    if (!handlingAsyncViews_) HandleExperienceButtonClickedAsync({}).Forget();
}
engine::Task<> MainFlowCoordinator::HandleExperienceButtonClickedAsync(ExpPathView::Focus initialFocus) {
    if (IsOffline()) co_return co_await ViewManager()->ShowOfflineUnavailableDialog();
    const engine::ScopedFlag opening(handlingAsyncViews_);
    if (const auto view = CreateExperiencePathView(initialFocus)) co_await PushAndTrack(view);
}

// ---- pages that only need to be opened

template <class V>
engine::Task<> MainFlowCoordinator::Open(engine::Asset<V> viewTemplate, Door door) {
    if (door.needsConnection && IsOffline()) co_return co_await ViewManager()->ShowOfflineUnavailableDialog();
    const engine::ScopedFlag opening(handlingAsyncViews_);
    const auto view = NewView(viewTemplate);
    if (!view) co_return;
    if constexpr (requires { view->Initialize(); }) view->Initialize();
    co_await (door.isTracked ? PushAndTrack(view) : ViewManager()->PushView(view));
}

void MainFlowCoordinator::HandleProfileButtonClicked() {
    if (!handlingAsyncViews_) Open(profileViewTemplate, {}).Forget();
}
void MainFlowCoordinator::HandleLeaderboardClicked() {
    if (!handlingAsyncViews_) Open(leaderboardViewTemplate, {}).Forget();
}
void MainFlowCoordinator::HandleSkinsButtonClicked() {
    if (!handlingAsyncViews_) Open(skinsSettingsViewTemplate, {.needsConnection = false}).Forget();
}
void MainFlowCoordinator::HandleDailyRewardButtonClicked() {
    if (!IsOffline()) AnalyticsManagerDailyReward::TrackDailyRewardEnter();
    Open(dailyRewardViewTemplate, {}).Forget();
}
void MainFlowCoordinator::HandleTodayButtonClicked() {
    Open(activityTrackerViewTemplate, {.isTracked = false}).Forget();
}
void MainFlowCoordinator::HandleBadgeButtonClicked() {
    Open(badgeViewTemplate, {.needsConnection = false, .isTracked = false}).Forget();
}

}  // namespace Durazi
