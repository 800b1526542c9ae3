// The game on a console, whose launcher offers services that come and go.
#include <gtest/gtest.h>

#include <fstream>
#include <thread>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/storage.h"
#include "engine/input/input.h"
#include "engine/program/application.h"
#include "engine/program/content.h"
#include "game/core/edition.h"
#include "game/platform/analytics_manager.h"
#include "game/platform/console_binding.h"
#include "game/platform/console_services.h"

using namespace Halix::AppSupport;
using namespace Halix::Platform;
using Durazi::AnalyticsManager, Durazi::Edition;
using engine::Key;

namespace {

// Connects when the test wants it, and notes what it is told.
struct ScriptedLauncher final : Launcher {
    struct Pieces final : Content {
        Pieces(size_t size, size_t end) : size(size), end(end) {}
        size_t size, end, position = 0;
        size_t Available() override { return size; }
        size_t Read(std::span<uint8_t> buffer) override {
            const size_t count = std::min({buffer.size(), size_t(400), end - position});
            for (size_t i = 0; i < count; ++i) buffer[i] = uint8_t(position + i);
            position += count;
            return count;
        }
    };
    struct Named final : Service {
        explicit Named(ScriptedLauncher& launcher) : launcher(launcher) {}
        ScriptedLauncher& launcher;
        engine::Task<std::optional<std::string>> Call(std::string method, std::vector<std::string> words) override {
            for (auto& word : words) method += " " + word;
            launcher.calls.push_back(method);
            engine::TaskSource<std::optional<std::string>> answer;
            answer.Set(method.starts_with("get") ? std::optional("the " + method.substr(3)) : std::nullopt);
            return answer.GetTask();
        }
    };
    bool BindService(const std::string&, const std::string&, const std::string&,
                     std::weak_ptr<ServiceConnection> connection) override {
        bound.push_back(connection.lock());
        return true;
    }
    std::unique_ptr<Content> OpenContent(const std::string&) override {
        return std::make_unique<Pieces>(1000, contentEnd);
    }
    void Connect() {
        for (auto& connection : bound) connection->OnServiceConnected("it", std::make_shared<Named>(*this));
    }
    std::vector<std::shared_ptr<ServiceConnection>> bound;
    std::vector<std::string> calls;
    size_t contentEnd = 1000;
};

struct Console : testing::Test {
    void Start(Edition edition, std::shared_ptr<Launcher> launcher = nullptr) {
        Durazi::SetEdition(edition);
        if (launcher) Launcher::Instance() = std::move(launcher);
        HalixBinding::OnRuntimeMethodLoad(world);
        Run(0.1);
    }
    void Run(double seconds) {
        for (; seconds > 1e-9; seconds -= 0.05) {
            clock.steadySeconds += 0.05;
            loop.Run(0.05);
        }
    }
    AnalyticsManager& StartHub() {
        engine::Node design("hub");
        auto& hub = design.Add<AnalyticsManager>();
        hub.appVersionConfig = library.Load<Durazi::AppVersionConfig>("config/version");
        hub.mixpanelConfig = library.Load<Durazi::MixpanelConfig>("config/analytics");
        return *Instantiate(design, world.Root()).Get<AnalyticsManager>();
    }
    bool Logged(const std::string& part) const {
        return std::ranges::any_of(log.Texts(), [&](auto& line) { return line.find(part) != line.npos; });
    }
    // Waits for other threads too.
    bool RunUntil(auto test) {
        for (int i = 0; i < 500 && !test(); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            Run(0.05);
        }
        return test();
    }
    ~Console() override {
        Durazi::SetEdition(Edition::Desktop);
        GameActionDelegate::instance = nullptr;
        HalixStateManager::halixStateActionDelegate = nullptr;
        DeviceActionDelegate::instance = device;
        DetectionController::Register(nullptr);
    }

    std::shared_ptr<DeviceActionDelegate> device = DeviceActionDelegate::instance;
    engine::LogCapture log;
    engine::ManualClock clock;
    engine::FrameLoop loop;
    engine::Library library{engine::AssetFolder()};
    engine::World world{loop};
    std::shared_ptr<ScriptedLauncher> launcher = std::make_shared<ScriptedLauncher>();
};

// Both notes stand in one list, with the calls to the launcher.
struct Notes {
    explicit Notes(std::vector<std::string>& list) {
        GameActionDelegate::instance = std::make_shared<Game>(list);
        DetectionController::Register(std::make_shared<Detection>(list));
    }
    struct Game final : GameActionDelegate {
        explicit Game(std::vector<std::string>& list) : list(list) {}
        std::vector<std::string>& list;
        void StopPlayingGameIfNeeded() override { list.push_back("stop"); }
        void ResumeStoppedGameIfNeeded() override { list.push_back("go on"); }
        void BackToInitialScreen() override {}
        bool IsInitialScreen() override { return true; }
        void DisableAllKeyboardControl() override {}
        void RestoreDisabledKeyboardControl() override {}
        std::string GetActiveScreenName() override { return {}; }
    };
    struct Detection final : DetectionDelegate {
        explicit Detection(std::vector<std::string>& list) : list(list) {}
        std::vector<std::string>& list;
        void PauseAllDetection() override {}
        void ResumeAllDetection() override {}
        void PauseAllDetectionForAppState() override { list.push_back("rest"); }
        void ResumeAllDetectionForAppState() override { list.push_back("detect"); }
        void PauseAllDetectionForCamera() override {}
        void ResumeAllDetectionForCamera() override {}
    };
};

std::string WithoutId(std::string text, const std::string& key) {
    const size_t place = text.find("\"" + key + "\": \"");
    return place == text.npos ? text : text.replace(place + key.size() + 5, 36, "…");
}

}  // namespace

TEST_F(Console, SendsItsEventsToTheLauncher) {
    Start(Edition::Marvane, launcher);
    auto& hub = StartHub();
    launcher->Connect();
    Run(0.1);
    launcher->calls.clear();
    hub.TrackEvent("view_navigation", {{"view_identifier", "MusicSelection"}});
    ASSERT_EQ(launcher->calls.size(), 1u);
    EXPECT_EQ(WithoutId(launcher->calls[0], "mixpanel_distinct_id"),
              "track c_view_navigation {\"calyra_app_version\": \"2.0.0\", \"mixpanel_distinct_id\": \"…\", "
              "\"build_info_build_number\": \"\", \"build_info_scm_commit_id\": \"\", \"build_info_scm_branch\": \"\", "
              "\"build_info_cloud_build_target_name\": \"\", \"view_identifier\": \"MusicSelection\", "
              "\"custom_event\": true}");
    EXPECT_TRUE(Logged("Mixpanel is NOT initialized. The tracking will not succeed. Event name: view_navigation"));
    launcher->calls.clear();
    GameAnalytics::Instance().PeopleSet(GameAnalyticsProperties{{"level", 3}});
    GameAnalytics::Instance().PeopleSetProperty("level", GameAnalyticsProperties{{"now", 4}});
    GameAnalytics::Instance().PeopleUnsetProperty("level");
    EXPECT_EQ(launcher->calls, (std::vector<std::string>{"peopleSet {\"calyra_level\": 3}",
                                                         "peopleSetProperty calyra_level {\"now\": 4}",
                                                         "peopleUnsetProperty calyra_level"}));
}

TEST_F(Console, ReportsWaitForTheService) {
    Start(Edition::Marvane, launcher);
    auto& analytics = GameAnalytics::Instance();
    clock.steadySeconds = 0;
    analytics.SendStartPlaySessionEvent("song", 1, "Slash");
    clock.steadySeconds = 3;
    analytics.SendPausePlaySessionEvent();
    clock.steadySeconds = 5;
    launcher->Connect();
    std::vector<std::string> plays;
    for (auto& call : launcher->calls)
        if (call.find("play_session_event") != call.npos) plays.push_back(WithoutId(call, "play_session_id"));
    const std::string rest = "\",\"content_name\": \"song\",\"players\": 1,\"game_mode\": \"Slash\"}";
    const std::string begin = "track play_session_event {\"play_session_id\": \"…\",\"duration\": ";
    EXPECT_EQ(plays, (std::vector{begin + "5,\"play_session_state\": \"GAME_START" + rest,
                                  begin + "3,\"play_session_state\": \"GAME_PAUSE" + rest}));
}

TEST_F(Console, RestsWhileTheAppIsPaused) {
    const Notes notes(launcher->calls);
    clock.steadySeconds = -0.05;  // the first frame reports the start
    Start(Edition::Marvane, launcher);
    launcher->Connect();
    Run(0.1);
    launcher->calls.clear();
    clock.steadySeconds = 12.5;
    engine::App().SetPaused(true);  // and no frame comes any more
    clock.steadySeconds = 20;
    engine::App().SetPaused(false);
    engine::App().quitting.Raise();
    for (auto& call : launcher->calls) call = WithoutId(call, "app_session_id");
    const auto report = [](const char* duration, const char* state) {
        return engine::Format(
            "track app_session_event {\"app_session_id\": \"…\",\"duration\": {0},\"session_state\": "
            "\"{1}\"}",
            duration, state);
    };
    EXPECT_EQ(launcher->calls, (std::vector<std::string>{"rest", "stop", report("12.5", "APP_PAUSE"), "detect", "go on",
                                                         report("12.5", "APP_RESUME"), report("12.5", "APP_STOP")}));
}

TEST_F(Console, TheEditorTriesPausesByKeys) {
    const Notes notes(launcher->calls);
    Start(Edition::Editor, launcher);
    for (int i = 0; i < 2; ++i) {
        for (auto key : {Key::LeftControl, Key::RightAlt, Key::P}) engine::Inputs().Press(key);
        Run(0.05);
        for (auto key : {Key::LeftControl, Key::RightAlt, Key::P}) engine::Inputs().Release(key);
        Run(0.05);
    }
    EXPECT_EQ(launcher->calls, (std::vector<std::string>{"rest", "stop", "detect", "go on"}));
    EXPECT_FALSE(GameAnalytics::Instance().Initialized().Result());
}

TEST_F(Console, ModelsArriveWholeOrNotAtAll) {
    Start(Edition::Marvane, launcher);
    launcher->Connect();
    Run(0.1);
    EXPECT_EQ(GameService::Instance().DeviceTrackingId(), "the DeviceTrackingId");
    for (size_t end : {1000, 900}) {
        launcher->contentEnd = end;
        launcher->calls.clear();
        const auto model = GameService::Instance().GetMLModel("pose");
        ASSERT_TRUE(RunUntil([&] { return model.IsDone(); }));
        EXPECT_EQ(model.Result().has_value(), end == 1000);
        if (model.Result()) EXPECT_EQ(model.Result()->at(999), uint8_t(999));
        EXPECT_TRUE(launcher->calls.back().starts_with(end == 1000 ? "track c_tovik_modelota_get_model_success"
                                                                   : "track c_tovik_modelota_get_model_fail"));
    }
    const std::vector<uint8_t> abc{'a', 'b', 'c'};
    EXPECT_EQ(ByteArrayExtension::GetHashSHA1(abc), "A9993E");
    EXPECT_EQ(ByteArrayExtension::GetHashSHA1(abc, {}), "A9993E364706816ABA3E25717850C26C9CD0D89D");
    EXPECT_EQ(ByteArrayExtension::GetHashSHA1(abc, 100).size(), 40u);
    EXPECT_THROW(ByteArrayExtension::GetHashSHA1(abc, -1), std::out_of_range);
}

TEST_F(Console, GoesOnAloneWhenNobodyConnects) {
    Start(Edition::Marvane, launcher);
    StartHub();
    const auto model = GameService::Instance().GetMLModel("pose");
    Run(4.5);
    EXPECT_FALSE(model.IsDone() || Logged("Initialized Mixpanel."));
    Run(0.6);
    EXPECT_TRUE(Logged("Initialized Mixpanel."));
    ASSERT_TRUE(model.IsDone());
    EXPECT_FALSE(model.Result());
    const auto next = GameService::Instance().GetMLModel("pose");
    Run(0.05);
    EXPECT_TRUE(next.IsDone());  // nobody waits again
}

TEST_F(Console, DoesWithoutALauncher) {
    Start(Edition::Marvane);
    for (auto service : {"GameService", "analytics.AnalyticsService"})
        EXPECT_TRUE(Logged(engine::Format("Bind result halix.launcher.{0}: False", service)));
    EXPECT_FALSE(GameService::Instance().GetMLModel("pose").Result());
    auto& hub = StartHub();
    log.Clear();
    hub.TrackEvent("alone");
    Run(0.1);
    EXPECT_EQ(log.Texts(), std::vector<std::string>());
}

TEST_F(Console, AFolderIsItsLauncher) {
    const auto folder = engine::DataFolder() / "launcher", away = engine::DataFolder() / "away";
    std::filesystem::remove_all(folder);
    std::filesystem::remove_all(away);
    engine::WriteFileSafely(folder / "ids.json", R"({"device": "box 7"})");
    engine::WriteFileSafely(folder / "pose.tflite", "weights");
    Start(Edition::Marvane, Launcher::InFolder(folder));
    auto& service = GameService::Instance();
    ASSERT_TRUE(RunUntil([&] { return service.DeviceTrackingId().has_value(); }));
    EXPECT_EQ(service.DeviceTrackingId(), "box 7");
    EXPECT_FALSE(service.CustomerTrackingId());
    const auto model = service.GetMLModel("pose");
    ASSERT_TRUE(RunUntil([&] { return model.IsDone(); }));
    ASSERT_TRUE(model.Result());
    EXPECT_EQ(model.Result()->size(), 7u);

    std::filesystem::rename(folder, away);
    ASSERT_TRUE(RunUntil([&] { return Logged("Disconnected to halix.launcher/halix.launcher.IGameService"); }));
    log.Clear();
    std::filesystem::rename(away, folder);
    ASSERT_TRUE(RunUntil([&] { return Logged("Connected to halix.launcher/halix.launcher.IGameService"); }));
    GameAnalytics::Instance().SendScreenEvent("home");
    const std::string call = R"({"name": "track", "arguments": ["screen", "{\"screen_id\": \"home\"}"]})";
    EXPECT_TRUE(RunUntil(
        [&] { return engine::ReadWholeFile(folder / "calls.jsonl").value_or("").find(call) != std::string::npos; }));
}
