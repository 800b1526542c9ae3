#include "game/menus/profile/leaderboard_view.h"

#include <gtest/gtest.h>

#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text.h"
#include "tests/game/menus/songs/song_menu.h"

using namespace Durazi;

namespace {

using Board = LoadLeaderboardResponse::LeaderboardData;

struct ScriptedBackend final : LocalBackendController {
    using LocalBackendController::LocalBackendController;
    std::optional<Board> board;  // none: requests fail
    std::set<std::string> playersWithoutProfile;

    engine::Task<LoadLeaderboardResponse> LoadLeaderboard(LoadLeaderboardRequest request, ErrorCallback) override {
        if (!board) throw std::runtime_error("no answer");
        LoadLeaderboardResponse response;
        response.leaderboards.emplace(request.leaderboardSpecs->size(), *board);
        co_return response;
    }
    engine::Task<std::vector<LeaderboardPlayerProfile>> LoadLeaderboardPlayerProfiles(std::vector<std::string> ids,
                                                                                      ErrorCallback) override {
        std::vector<LeaderboardPlayerProfile> profiles;
        for (auto& id : ids)
            if (!playersWithoutProfile.contains(id)) profiles.emplace_back().playerId = id;
        co_return profiles;
    }
};

struct Leaderboard : SongMenu {
    Leaderboard() {
        auto hosted = std::make_unique<ScriptedBackend>(player.sharedConfigs);
        backend = hosted.get();
        player.playFabBackendController = std::move(hosted);
        player.debugSettings.usePlayFabBackend = true;
        backend->Initialize().Forget();
        Run(.1);
    }
    ~Leaderboard() override { player.debugSettings.usePlayFabBackend = false; }
    void Open() {
        page = Instantiate(*library.Load<LeaderboardView>("menus/progression/leaderboard"), manager->GetNode());
        page->Initialize();
        manager->PushView(*page).Forget();
        Run(1);
    }
    static std::string RankOf(const LeaderboardScrollCell& row) {
        return row.rankNumber->GetNode().IsActive() ? row.rankNumber->text : row.percentageText->text;
    }
    std::string Ranks() {
        std::map<int, std::string> rows;
        engine::LayOut(page->GetNode());
        for (auto* row : page->scrollView->GetNode().GetInTree<LeaderboardScrollCell>())
            rows[row->Index()] = RankOf(*row);
        std::string text;
        for (auto& [index, rank] : rows) text += rank + " ";
        return text;
    }
    ScriptedBackend* backend = nullptr;
    engine::Ref<LeaderboardView> page;
};

}  // namespace

TEST_F(Leaderboard, WhoHasTheSameSharesARank) {
    Board board{"", 500, std::vector<LeaderboardEntry>(), {}};
    for (int value : {500, 500, 400, 400, 400, 90})
        board.entries->push_back({std::to_string(board.entries->size()), int(board.entries->size()), value});
    backend->playersWithoutProfile = {"3"};
    struct Case {
        std::optional<LeaderboardEntry> own;
        std::string rank, value;
    };
    for (auto& [own, rank, value] :
         {Case{{{"me", 149, 90}}, "6", "90"}, Case{{{"me", 149, 80}}, "30%", "80"}, Case{{}, "–", "–"}}) {
        board.playerEntry = own;
        backend->board = board;
        Open();
        EXPECT_EQ(Ranks(), "1 1 3 3 6 ");
        EXPECT_EQ(RankOf(*page->localPlayerDetails), rank);
        EXPECT_EQ(page->localPlayerDetails->valueText->text, value);
        manager->PopView().Forget();
        Run(1);
    }
}

TEST_F(Leaderboard, CanTryAgainAfterAFailure) {
    Open();
    EXPECT_EQ(page->leaderboardCanvasGroup->alpha, 0);
    EXPECT_EQ(page->serverLoadingDialog->alpha, 1);
    backend->board = Board{"", 1, std::vector<LeaderboardEntry>{{LocalBackendController::remoteId, 0, 7}}, {}};
    page->serverLoadingRetryButton->clicked.Raise();
    Run(1);
    EXPECT_EQ(page->leaderboardCanvasGroup->alpha, 1);
    EXPECT_FALSE(page->serverLoadingGroup->IsActive());
    EXPECT_EQ(Ranks(), "1 ");

    engine::Inputs().Press(engine::Key::Right);
    Run(.1);
    engine::Inputs().Release(engine::Key::Right);
    EXPECT_EQ(page->SelectedType(), LeaderboardType::Calories);

    page->tabs.at(2).button->clicked.Raise();  // by the pointer
    Run(.1);
    for (auto& tab : page->tabs)
        EXPECT_EQ(tab.button->GetNode().Get<Halix::KeyboardNavigation::KeyResponder>()->Focused(),
                  tab.type == LeaderboardType::Rating);
}

TEST_F(Leaderboard, RowsTellRatingsAndOnlyTheBestOfEachChart) {
    auto& row = Instantiate(*library.Load<LeaderboardScrollCell>("menus/progression/leaderboard_row"), world.Root());
    auto one = std::make_shared<LeaderboardPlayerProfile>();
    one->allPerfectCount = 2;
    one->fullComboCount = 5;
    one->clearCount = 5;
    row.UpdateContent({LeaderboardType::Rating, 1537, 99, 1000, one});
    EXPECT_EQ(row.rankNumber->text, "100");
    EXPECT_EQ(row.valueText->text, "<size=17>7<size=14>.68");
    EXPECT_TRUE(row.ratingTierList[1]->IsActive());
    EXPECT_FALSE(row.achievementSection->IsActive());
    row.UpdateContent({LeaderboardType::Stars, 1234, 100, 1000, one});
    EXPECT_EQ(row.percentageText->text, "11%");
    EXPECT_EQ(row.valueText->text, "1,234");
    EXPECT_EQ(row.allPerfectCountLabel->text + row.fullComboCountLabel->text, "23");
    EXPECT_FALSE(row.clearSection->IsActive());
}
