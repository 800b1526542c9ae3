#include "game/shell/loading_view.h"

#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/playerdata/player_data_manager.h"
#include "game/ui/navigation/button_key_responders.h"

template struct engine::Registered<Durazi::ServerLoadingView>;
template struct engine::Registered<Durazi::ServerLoadingVeil>;
template struct engine::Registered<Durazi::LoadingView>;

namespace Durazi {

// ---- over everything

void ServerLoadingView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, progressImage, backgroundVeil, graphicRaycaster);
}
void ServerLoadingView::Initialize(bool shouldDim, bool shouldBlock) {
    if (!shouldDim) backgroundVeil->color.a = 0;
    if (!shouldBlock) graphicRaycaster->blocksRaycasts = false;
}
void ServerLoadingView::OnUpdate() {
    if (loading_) progressImage->rotation.z -= progressRotateSpeed * float(engine::Frames().Delta());
}

// ---- inside a page

void ServerLoadingVeil::Fields(engine::FieldList& f) {
    KeyResponder::Fields(f);
    FIELDS(f, spinnerGroup, errorDialogGroup, retryButton, Optional(pageKeys));
}
void ServerLoadingVeil::OnCreate() {
    retryButton->clicked.Add(*this, [this] { RetryRequested.Raise(); });
}
void ServerLoadingVeil::SetState(State newState) {
    if (newState == state_) return;
    if (state_ == State::Hidden) {
        GetNode().SetActive(true);
        if (pageKeys) page_ = pageKeys->delegateKeyResponder;
    }
    state_ = newState;
    if (pageKeys) pageKeys->SetDelegateKeyResponder(state_ == State::Hidden ? page_ : *this);
}
void ServerLoadingVeil::OnUpdate() {
    constexpr float fadesPerSecond = 4;
    const auto fade = [step = fadesPerSecond * float(engine::Frames().Delta())](engine::CanvasGroup& group, bool isIn) {
        group.alpha = std::clamp(group.alpha + (isIn ? step : -step), 0.f, 1.f);
        group.blocksRaycasts = isIn;
    };
    fade(*spinnerGroup, state_ == State::Loading);
    fade(*errorDialogGroup, state_ == State::Error);
    const bool isGone = state_ == State::Hidden && spinnerGroup->alpha == 0 && errorDialogGroup->alpha == 0;
    if (isGone) GetNode().SetActive(false);
}
void ServerLoadingVeil::HandleEnter() {
    if (state_ == State::Error) RetryRequested.Raise();
}

static BackendController& Backend() {
    return PlayerDataManager::Instance()->BackendController();
}

engine::Task<bool> ServerLoadingVeil::WaitForBackendConnection(const engine::Owner&) {
    using enum BackendController::ConnectionState;
    const auto state = [] { return Backend().connectionStateProperty.Get(); };
    if (state() == Connected) co_return true;
    co_await engine::Until([state] { return state() != Connecting; });
    if (state() == Connected) co_return true;
    try {
        co_await Backend().Refresh();
    } catch (...) {  // it told its callback, and its state says so too
        co_return false;
    }
    co_return state() == Connected;
}
engine::Task<std::shared_ptr<const RewardJourneyConfigs>> ServerLoadingVeil::WaitForRewardJourneyConfig(
    const engine::Owner& page) {
    const bool isConnected = co_await WaitForBackendConnection(page);
    co_return isConnected ? Backend().rewardJourneyConfigsProperty.Get() : nullptr;
}
engine::Task<std::optional<ServerLoadingVeil::PricesAndTime>> ServerLoadingVeil::WaitForShopPricesAndAppStoreInit(
    const engine::Owner& page) {
    if (!co_await WaitForBackendConnection(page)) co_return std::nullopt;
    try {
        const GetServerTimeResponse response = co_await Backend().GetServerTime({});
        co_return PricesAndTime{Backend().storePricesDataProperty.Get(), response.serverTimeTicks};
    } catch (...) {
        co_return std::nullopt;
    }
}

// Starts the load when it has failed before, or waits for the one that runs.
static engine::Task<bool> WaitForData(
    const engine::Owner& page, const engine::Property<BackendController::LoadingState> BackendController::* state,
    std::function<engine::Task<>()> load) {
    using enum BackendController::LoadingState;
    if (!co_await ServerLoadingVeil::WaitForBackendConnection(page)) co_return false;
    const auto now = [state] { return (Backend().*state).Get(); };
    if (now() == Error)
        co_await load();
    else
        co_await engine::Until([now] { return now() != Loading; });
    co_return now() == Ready;
}
engine::Task<bool> ServerLoadingVeil::WaitForRemoteProfile(const engine::Owner& page) {
    return WaitForData(page, &BackendController::remoteProfileLoadingState,
                       [] { return Backend().RefreshRemoteProfile(); });
}
engine::Task<bool> ServerLoadingVeil::WaitForActivityTrackerData(const engine::Owner& page) {
    return WaitForData(page, &BackendController::activityTrackerLoadingState,
                       [] { return Backend().LoadActivityTrackerData(); });
}

// ---- downloads

void LoadingView::Fields(engine::FieldList& f) {
    FIELDS(f, progressText, downloadRateText, loadingBarInside, loadingBar);
}
void LoadingView::OnCreate() {
    loadingBar->SetActive(false);
}
void LoadingView::ResetView() {
    UpdateProgressBar(0);
    UpdateDownloadRateInMB(0);
}
void LoadingView::UpdateProgressBar(float progress) {
    SetProgressText(std::nearbyint(double(progress) * 10000) / 100);
    UpdateLoadingBar(progress);
}
void LoadingView::SetProgressText(double percentage) {
    progressText->text = percentage < 100 ? engine::ToText(float(percentage)) : "Completed";
}
void LoadingView::UpdateDownloadRateInMB(int64_t rateInByte) {
    downloadRateText->text = engine::Format("{0} MB/s", rateInByte / 1'000'000);
}
void LoadingView::UpdateLoadingBar(float percentage) {
    loadingBar->SetActive(true);
    loadingBarInside->fillAmount = percentage;
}

}  // namespace Durazi
