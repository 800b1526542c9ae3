// samples/leaderboard: a board with many players, as a server would fill it. The player is somewhere in the middle.
#include "game/menus/profile/leaderboard_view.h"
#include "game/playerdata/player_data_manager.h"
#include "game/shell/view_manager.h"

using namespace engine;

namespace Durazi {

class CrowdedBackend final : public LocalBackendController {
public:
    using LocalBackendController::LocalBackendController;

private:
    static constexpr int players = 150, ownPlace = 55, best = 1900;
    static std::string IdOf(int place) { return place == ownPlace ? remoteId : std::to_string(place); }

    Task<LoadLeaderboardResponse> LoadLeaderboard(LoadLeaderboardRequest request, ErrorCallback) override {
        co_await Seconds(1.2f);  // as long as one sees it load
        LoadLeaderboardResponse response;
        auto& boards = response.leaderboards.emplace();
        for (auto& wanted : request.leaderboardSpecs.value()) {
            auto& board = boards.emplace_back();
            board.statsName = wanted.statsName;
            board.leaderboardSize = players;
            for (int place = 0; place < wanted.numEntries; ++place)  // two and two have reached the same
                board.entries.emplace(board.entries.value_or(std::vector<LeaderboardEntry>()))
                    .push_back({IdOf(place), place, best * (players - place / 2 * 2) / players});
        }
        co_return response;
    }
    Task<std::vector<LeaderboardPlayerProfile>> LoadLeaderboardPlayerProfiles(std::vector<std::string> playerIds,
                                                                              ErrorCallback) override {
        constexpr std::array pictures{"boat", "runner", "letter", "fox", "comet", "moon", "lantern", "sun"};
        std::vector<LeaderboardPlayerProfile> profiles;
        for (auto& id : playerIds) {
            const int place = std::atoi(id.c_str());
            auto& player = profiles.emplace_back();
            player.playerId = id;
            player.remoteProfile = {"Player " + std::to_string(place + 1), pictures[size_t(place) % pictures.size()]};
            player.allPerfectCount = 38 - place / 4;
            player.fullComboCount = player.allPerfectCount + 61 - place / 3;
            player.clearCount = player.fullComboCount + 70 - place / 2;
            player.slashRating = player.catchRating = 1900 - 8 * place;
        }
        co_return profiles;
    }
};

class LeaderboardSample final : public Component {
public:
    Ref<ViewManager> views;
    Asset<LeaderboardView> leaderboard;
    void Fields(FieldList& f) override { FIELDS(f, views, leaderboard); }

    void OnStart() override {
        auto& player = *PlayerDataManager::Instance();
        player.playFabBackendController = std::make_unique<CrowdedBackend>(player.sharedConfigs);
        player.debugSettings.usePlayFabBackend = true;
        Open().Forget();
    }

private:
    Task<> Open() {
        co_await PlayerDataManager::Instance()->BackendController().Initialize();
        LeaderboardView& page = Instantiate(*leaderboard, views->GetNode());
        page.Initialize();
        co_await views->PushView(page);
    }
};

}  // namespace Durazi

template struct engine::Registered<Durazi::LeaderboardSample>;
