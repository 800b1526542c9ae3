// How the player stands among all others: by stars, by calories and by rating.
#pragma once
#include "game/menus/profile/leaderboard_list.h"
#include "game/shell/view.h"

namespace engine {
class CanvasGroup;
class ScrollArea;
}  // namespace engine

namespace Durazi {

class LeaderboardView final : public SimpleCanvasView {
public:
    enum class State { Loading, Ready, Error };
    struct LeaderboardSnapshot {  // one board as it is shown
        using Profiles = std::map<std::string, std::shared_ptr<const LeaderboardPlayerProfile>>;
        using Profile = Profiles::mapped_type;
        std::vector<LeaderboardRenderingEntry> entries;
        LeaderboardRenderingEntry currPlayerEntry;

        static LeaderboardSnapshot CreateLoading(LeaderboardType type, Profile player, int playersValue);
        static LeaderboardSnapshot CreateWithLeaderboardData(LeaderboardType type,
                                                             const LoadLeaderboardResponse::LeaderboardData& board,
                                                             const Profiles& profiles, Profile player);
    };
    struct Tab {
        LeaderboardType type = LeaderboardType::Stars;
        engine::Ref<engine::Button> button;
        void Fields(engine::FieldList& f);
    };
    static constexpr int shownPlaces = 100;

    engine::Ref<LeaderboardScrollView> scrollView;
    engine::Ref<LeaderboardScrollCell> localPlayerDetails;
    engine::Ref<engine::ScrollArea> leaderboardScroller;
    engine::Ref<engine::Node> serverLoadingGroup;
    engine::Ref<engine::CanvasGroup> serverLoadingDialog, leaderboardCanvasGroup, buttonsCanvasGroup;
    engine::Ref<engine::Button> serverLoadingRetryButton;
    std::vector<Tab> tabs;  // in the order of the arrow keys
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;

    void Initialize();
    LeaderboardType SelectedType() const { return selectedLeaderboardType_.Get(); }

    ViewIdentifier Identifier() const override { return ViewIdentifier::Leaderboard; }
    ControlConfig Controls() const override { return ControlConfig::Back; }
    void OnBackButton() override;
    Responder* KeyResponder() override;

private:
    class CustomKeyResponder;

    engine::Task<> LoadLeaderboardAsync();
    engine::Task<> LoadBoards(LeaderboardSnapshot::Profile player);
    void RetryLoadingLeaderboard();
    void SetState(State state);
    void SetLoadingSnapshots(const LeaderboardSnapshot::Profile& player);
    void ShowSnapshot();
    void ShowTabs();
    void HandleTabButton(LeaderboardType type);
    void TrackLastRank() const;

    engine::Property<LeaderboardType> selectedLeaderboardType_;
    std::map<LeaderboardType, LeaderboardSnapshot> leaderboardSnapshotDict_;
    engine::Ref<Responder> customKeyResponder_;
    State state_ = State::Loading;
    double startViewTimestamp_ = 0;
    float baseLeaderboardAlpha_ = 1, oscillationAlpha_ = 0;  // the second one runs from 0 to 2 and again
};

}  // namespace Durazi
