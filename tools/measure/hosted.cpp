// What it costs to have the account on a server.
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <thread>

#include "engine/base/log.h"
#include "engine/program/content.h"
#include "engine/program/launch.h"
#include "game/core/singleton_spawner.h"
#include "game/hosted/hosted_backend_config.h"
#include "game/hosted/play_fab_backend_controller.h"
#include "game/hosted/pub_sub_controller.h"
#include "game/playerdata/player_data_manager.h"
#include "tools/measure/figure.h"
#include "tools/measure/progress.h"
#include "tools/server/accounts.h"

using namespace engine;
using namespace Durazi;
using namespace std::chrono_literals;

namespace {

// The server's program, which knows one player with 500 songs.
class BusyServer {
public:
    BusyServer(Library& library, const std::filesystem::path& file) {
        {
            Accounts accounts(library, file, false);
            auto player = accounts.Load(accounts.LogIn("device", device, true).playFabId).value();
            player.account.songRecordData = BestsOf500Songs();
            accounts.Save(player);
        }
        const auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "server";
        said_ =
            popen(Format("echo $$; exec '{0}' --port 0 --data '{1}'", program.string(), file.string()).c_str(), "r");
        process_ = std::stoi(Line());
        address = Line();
    }
    ~BusyServer() {
        kill(process_, SIGTERM);
        pclose(said_);
    }
    static constexpr const char* device = "device";
    std::string address;

private:
    std::string Line() {
        std::string line;
        for (int c; (c = std::fgetc(said_)) != '\n';) {
            if (c == EOF) throw std::runtime_error("the server does not start");
            line += char(c);
        }
        return line;
    }
    FILE* said_;
    pid_t process_;
};

struct HostedGame {
    HostedGame() {
        SetDataFolder(folder);
        const char* words[] = {"measure", "--server", server.address.c_str()};
        ReadLaunchOptions(3, words);
        ChooseServerAtLaunch();
        WriteFileSafely(DataFolder() / "device-id", BusyServer::device);
        Instantiate(*library.Load<Node>("singletons/common"), world.Root());
        LogIn();
    }
    ~HostedGame() {
        SingletonSpawner::KillAllSingletons();
        DebugSettings::AtStart().usePlayFabBackend = false;
        SetDataFolder(before);
        std::filesystem::remove_all(folder);
    }
    // With 60 frames a second. Tells how long the longest one worked.
    double LogIn() {
        auto& account = dynamic_cast<PlayFabBackendController&>(PlayerDataManager::Instance()->BackendController());
        account.pubSubController->Reset();
        account.connectionStateProperty.Set(BackendController::ConnectionState::Error);
        const Task<> login = account.ConnectToPlayFab();
        double longest = 0;
        for (auto next = std::chrono::steady_clock::now(); !login.IsDone(); std::this_thread::sleep_until(next)) {
            next += 16'667us;
            const double start = ProcessorSeconds();
            loop.Run(1 / 60.);
            longest = std::max(longest, ProcessorSeconds() - start);
        }
        login.Result();
        return longest;
    }

    const std::filesystem::path before = DataFolder(), folder = std::filesystem::temp_directory_path() /
                                                                ("calyra-hosted-" + std::to_string(getpid()));
    const LogCapture log;
    FrameLoop loop;
    Library library{AssetFolder()};
    const BusyServer server{(AddContent(library), library), folder / "accounts"};
    World world{loop};
};

const Figure login("a login to a server on this machine, with 500 songs played before", 500ms, [](auto& state) {
    HostedGame game;
    for (auto _ : state) game.LogIn();
});
const Figure longestFrame("the longest frame meanwhile", 10ms, [](auto& state) {
    HostedGame game;
    double longest = 0;
    for (auto _ : state) longest = std::max(longest, game.LogIn());
    state.counters["seconds"] = longest;
});

}  // namespace
