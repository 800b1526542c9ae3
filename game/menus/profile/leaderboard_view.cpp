#include "game/menus/profile/leaderboard_view.h"

#include <set>

#include "engine/base/log.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"
#include "game/playerdata/analytics_events.h"
#include "game/playerdata/player_data_manager.h"
#include "game/shell/loading_view.h"

template struct engine::Registered<Durazi::LeaderboardView>;

namespace Durazi {

using Halix::KeyboardNavigation::NavigationKey;
using Halix::KeyboardNavigation::NavigationResult;
using Snapshot = LeaderboardView::LeaderboardSnapshot;

// In the order of LeaderboardType.
static constexpr std::array boards{PlayerServerData::starStatsName, PlayerServerData::caloriesStatsName,
                                   PlayerServerData::finalRatingStatsName};

static BackendController& Account() {
    return PlayerDataManager::Instance()->BackendController();
}

// ---- boards

Snapshot Snapshot::CreateLoading(LeaderboardType type, Profile player, int playersValue) {
    Snapshot snapshot;
    for (int i = 0; i < shownPlaces; ++i)
        snapshot.entries.push_back({.leaderboardType = type, .rankPosition = i, .numLeaderboardEntries = shownPlaces});
    snapshot.currPlayerEntry = {.leaderboardType = type,
                                .statsValue = playersValue,
                                .numLeaderboardEntries = shownPlaces,
                                .playerProfile = std::move(player)};
    return snapshot;
}

// Who has the same value has the same rank, and the next one is as far behind as there are players before.
Snapshot Snapshot::CreateWithLeaderboardData(LeaderboardType type,
                                             const LoadLeaderboardResponse::LeaderboardData& board,
                                             const Profiles& profiles, Profile player) {
    Snapshot snapshot;
    const auto makeRow = [&](int value, int rank, Profile profile) {
        return LeaderboardRenderingEntry{type, value, rank, board.leaderboardSize, std::move(profile)};
    };
    const std::string& playerId = *player->playerId;
    int rank = -1, lastValue = -1, sameValue = 1;
    bool isPlayerAmongThem = false;
    for (auto& entry : board.entries.value_or(std::vector<LeaderboardEntry>())) {
        if (entry.statsValue == lastValue) {
            ++sameValue;
        } else {
            rank += std::exchange(sameValue, 1);
            lastValue = entry.statsValue;
        }
        if (entry.playerId == playerId) {
            snapshot.currPlayerEntry = snapshot.entries.emplace_back(makeRow(entry.statsValue, rank, player));
            isPlayerAmongThem = true;
        } else if (const auto other = profiles.find(entry.playerId); other != profiles.end()) {
            snapshot.entries.push_back(makeRow(entry.statsValue, rank, other->second));
        }
    }
    if (isPlayerAmongThem) return snapshot;
    if (const auto& own = board.playerEntry)
        snapshot.currPlayerEntry =
            makeRow(own->statsValue, own->statsValue == lastValue ? rank : own->position, std::move(player));
    else
        snapshot.currPlayerEntry = makeRow(-1, -1, std::move(player));
    return snapshot;
}

// ---- loading

static Snapshot::Profile LocalPlayer() {
    const BackendController& account = Account();
    return std::make_shared<LeaderboardPlayerProfile>(ToPlayerProfile(account.playerServerDataProperty.Get(),
                                                                      *account.playerSongRecordsDataProperty.Get(),
                                                                      account.remoteProfileProperty.Get()));
}

void LeaderboardView::Initialize() {
    localPlayerDetails->SetContext(scrollView->context);
    localPlayerDetails->Initialize();
    startViewTimestamp_ = engine::Frames().Time();
    LoadLeaderboardAsync().Forget();
}

engine::Task<> LeaderboardView::LoadLeaderboardAsync() {
    SetState(State::Loading);
    SetLoadingSnapshots(nullptr);
    try {
        const bool isConnected = co_await ServerLoadingVeil::WaitForBackendConnection(*this);
        if (isConnected && co_await ServerLoadingVeil::WaitForRemoteProfile(*this))
            co_return co_await LoadBoards(LocalPlayer());
    } catch (const std::exception& error) {
        engine::LogError("The leaderboard can't be loaded: {0}", error.what());
    }
    SetState(State::Error);
}

engine::Task<> LeaderboardView::LoadBoards(Snapshot::Profile player) {
    SetLoadingSnapshots(player);
    LoadLeaderboardRequest request;
    auto& wanted = request.leaderboardSpecs.emplace();
    for (auto* name : boards) wanted.push_back({name, shownPlaces, 0});
    const LoadLeaderboardResponse response = co_await Account().LoadLeaderboard(request);

    std::set<std::string> others;
    for (auto& board : response.leaderboards.value())
        for (auto& entry : board.entries.value_or(std::vector<LeaderboardEntry>())) others.insert(entry.playerId);
    others.erase(*player->playerId);
    const auto found = co_await Account().LoadLeaderboardPlayerProfiles({others.begin(), others.end()});
    Snapshot::Profiles profiles;
    for (auto& profile : found)
        profiles[profile.playerId.value_or("")] = std::make_shared<LeaderboardPlayerProfile>(profile);

    for (size_t i = 0; i < boards.size(); ++i)
        leaderboardSnapshotDict_[LeaderboardType(i)] =
            Snapshot::CreateWithLeaderboardData(LeaderboardType(i), response.leaderboards->at(i), profiles, player);
    SetState(State::Ready);
    TrackLastRank();
    ShowSnapshot();
}

void LeaderboardView::RetryLoadingLeaderboard() {
    if (state_ == State::Error) LoadLeaderboardAsync().Forget();
}
void LeaderboardView::SetState(State state) {
    if (state == state_) return;
    if (state == State::Loading) oscillationAlpha_ = state_ == State::Error ? 0 : 1;
    state_ = state;
}
void LeaderboardView::SetLoadingSnapshots(const Snapshot::Profile& player) {
    const PlayerServerData& account = Account().playerServerDataProperty.Get();
    for (size_t i = 0; i < boards.size(); ++i)
        leaderboardSnapshotDict_[LeaderboardType(i)] =
            Snapshot::CreateLoading(LeaderboardType(i), player, player ? account.GetStatsValue(boards[i], -1) : -1);
    ShowSnapshot();
}

// ---- what is shown

void LeaderboardView::Tab::Fields(engine::FieldList& f) {
    FIELDS(f, type, button);
}
void LeaderboardView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, scrollView, localPlayerDetails, leaderboardScroller, serverLoadingGroup, serverLoadingDialog,
           leaderboardCanvasGroup, buttonsCanvasGroup, serverLoadingRetryButton, tabs);
}
void LeaderboardView::OnCreate() {
    SimpleCanvasView::OnCreate();
    serverLoadingRetryButton->clicked.Add(*this, [this] { RetryLoadingLeaderboard(); });
    for (auto& tab : tabs) tab.button->clicked.Add(*this, [this, type = tab.type] { HandleTabButton(type); });
    ForEach(*this, selectedLeaderboardType_.Changes(), [this](LeaderboardType) {
        ShowTabs();
        ShowSnapshot();
    }).Forget();
    ShowTabs();
}

void LeaderboardView::ShowSnapshot() {
    const Snapshot& snapshot = leaderboardSnapshotDict_[SelectedType()];
    localPlayerDetails->UpdateContent(snapshot.currPlayerEntry);
    scrollView->UpdateData(snapshot.entries);
    scrollView->JumpTo(0);
}
void LeaderboardView::ShowTabs() {
    for (auto& tab : tabs) {
        const bool isSelected = tab.type == SelectedType();
        const engine::Node& button = tab.button->GetNode();
        button.Get<engine::CanvasGroup>()->alpha = isSelected ? 1 : .5f;
        auto& keys = *button.Get<Halix::KeyboardNavigation::KeyResponder>();  // the pointer may have chosen
        if (isSelected)
            keys.GainFocus({});
        else
            keys.LoseFocus();
    }
}
void LeaderboardView::HandleTabButton(LeaderboardType type) {
    VibrationManager::OnButtonClick();
    SfxManager::Instance()->PlayGeneralSwitch();
    const LeaderboardType before = SelectedType();
    if (type == before)
        scrollView->ScrollToTop(.5f, engine::Easing::InOutCubic).Forget();
    else
        selectedLeaderboardType_.Set(type);
    AnalyticsManagerLeaderboard::TrackLeaderboardTypeSwitch(std::string(engine::EnumName(before)));
}

// The list pulses while it loads. When that has failed, it gives way to the dialog.
void LeaderboardView::OnUpdate() {
    constexpr float alphaRate = 4, pulseRate = 2.5f;  // a second
    constexpr float darkestPulse = .6f;
    const auto delta = float(engine::Frames().Delta());
    const float step = state_ == State::Error ? -alphaRate * delta : alphaRate * delta;
    const auto move = [](float& alpha, float by) { alpha = std::clamp(alpha + by, 0.f, 1.f); };

    if (state_ == State::Loading)
        oscillationAlpha_ = std::fmod(oscillationAlpha_ + pulseRate * delta, 2.f);
    else if (state_ == State::Ready)
        oscillationAlpha_ = std::min(oscillationAlpha_ + step, 1.f);
    else
        oscillationAlpha_ = std::max(oscillationAlpha_ + step, 0.f);
    const float pulse = std::min(oscillationAlpha_, 2 - oscillationAlpha_);
    move(baseLeaderboardAlpha_, step);
    leaderboardCanvasGroup->alpha = baseLeaderboardAlpha_ * glm::mix(darkestPulse, 1.f, pulse);
    move(serverLoadingDialog->alpha, -step);
    serverLoadingGroup->SetActive(serverLoadingDialog->alpha > 0);
    buttonsCanvasGroup->alpha = 1 - serverLoadingDialog->alpha;
}

// ---- keys

// Up and down scroll, left and right change the board; its tab shows the focus.
class LeaderboardView::CustomKeyResponder final : public Halix::KeyboardNavigation::CompositeKeyResponder {
public:
    engine::Ref<LeaderboardView> host;
    NavigationResult HandleNavigation(NavigationKey key) override {
        const auto [axis, step] = Halix::KeyboardNavigation::DirectionOf(key);
        axis == Halix::KeyboardNavigation::Axis::Vertical ? Scroll(step) : SelectNeighbour(step);
        return GetNode();
    }
    void HandleEnter() override { host->RetryLoadingLeaderboard(); }
    void HandleBack() override { host->OnBackButton(); }
    bool Activate(Halix::KeyboardNavigation::IKeyboardNavigationContext* context, bool isFocused) override {
        KeyResponder::Activate(context, isFocused);
        const auto focused = FocusedChild();
        for (auto& tab : Children()) tab->Activate(context, isFocused && tab == focused);
        return true;
    }

private:
    Responders Children() const override {
        Responders all;
        for (auto& tab : host->tabs) all.push_back(*tab.button->GetNode().Get<KeyResponder>());
        return all;
    }
    engine::Ref<KeyResponder> FocusedChild() const override { return Children()[Selected()]; }
    size_t Selected() const {
        return size_t(std::ranges::find(host->tabs, host->SelectedType(), &Tab::type) - host->tabs.begin());
    }
    void Scroll(int step) {
        constexpr float distance = 90, seconds = .3f;  // two rows
        engine::ScrollArea& area = *host->leaderboardScroller;
        const engine::vec2 goal =
            glm::clamp(area.Offset() + engine::vec2(0, distance * float(step)), engine::vec2(0), area.LargestOffset());
        if (std::abs(goal.y - area.Offset().y) > 1e-3f) area.GlideTo(goal, seconds).Forget();
    }
    void SelectNeighbour(int step) {
        const size_t next = Selected() + size_t(step);
        if (next < host->tabs.size()) host->HandleTabButton(host->tabs[next].type);
    }
};

View::Responder* LeaderboardView::KeyResponder() {
    if (!customKeyResponder_) {
        auto& responder = GetNode().Add<CustomKeyResponder>();
        responder.host = *this;
        customKeyResponder_ = responder;
    }
    return &*customKeyResponder_;
}

// ---- what others hear of it

void LeaderboardView::OnBackButton() {
    SimpleCanvasView::OnBackButton();
    AnalyticsManagerLeaderboard::TrackLeaderboardFinish(float(engine::Frames().Time() - startViewTimestamp_));
}
void LeaderboardView::TrackLastRank() const {
    const auto own = [this](LeaderboardType type) {
        const LeaderboardRenderingEntry& entry = leaderboardSnapshotDict_.at(type).currPlayerEntry;
        return AnalyticsManagerLeaderboard::Rank{entry.rankPosition, entry.numLeaderboardEntries};
    };
    AnalyticsManagerLeaderboard::TrackUserLastRank(own(LeaderboardType::Stars), own(LeaderboardType::Calories));
}

}  // namespace Durazi
