#include <gtest/gtest.h>

#include "engine/base/clock.h"
#include "game/core/edition.h"
#include "game/playerdata/player_data_manager.h"
#include "game/playerdata/records/player_preference.h"
#include "game/tracking/profiler.h"

using namespace Durazi;

TEST(Profiler, SmoothsAndKeepsItsSetting) {
    using namespace Lumora::ProfilerUtil;
    engine::ManualClock clock;
    auto& smooth = GetProfile("smooth");
    smooth.StopTimer();  // never started
    for (double expected : {5.0, 9.75, 14.2625}) {
        smooth.StartTimer();
        clock.steadySeconds += 0.1;
        smooth.StopTimer();
        EXPECT_NEAR(smooth.timeElapsed, expected, 1e-9);
    }
    GetProfile("last", false);
    GetProfile("last").UpdateMetric(7);
    EXPECT_EQ(GetProfile("last").timeElapsed, 7);
}

TEST(DebugSettings, SwitchesBySight) {
    DebugSettings settings;
    settings.Set("autoHitNotes");
    settings.Set("lifeBarDamageSpeed=0.5");
    settings.Set("backendEnvironment=Staging");
    settings.Set("dspBufferSize=Ultra");
    settings.Set("accountRecoveryCode=a b");
    EXPECT_TRUE(settings.autoHitNotes);
    EXPECT_EQ(settings.lifeBarDamageSpeed, 0.5f);
    EXPECT_EQ(settings.backendEnvironment, BackendEnvironment::Staging);
    EXPECT_EQ(settings.dspBufferSize, DSPBufferSize::Ultra);
    EXPECT_EQ(settings.accountRecoveryCode, "a b");
    EXPECT_THROW(settings.Set("autoHitNote"), std::invalid_argument);
    EXPECT_THROW(settings.Set("autoHitNotes=maybe"), std::invalid_argument);
}

TEST(DebugSettings, ConsoleKeepsTheNewestLines) {
    for (int i = 1; i <= 31; ++i) DebugSettings::LogDebugLine(std::to_string(i));
    std::string console = DebugSettings::DebugConsole();
    EXPECT_TRUE(console.starts_with("31\n30\n"));
    EXPECT_TRUE(console.ends_with("\n2"));
}

TEST(PlayerDataManager, SavedSwitchesComeBackOnlyWhenLoaded) {
    PlayerDataManager hub;
    hub.debugSettings.autoHitNotes = true;
    hub.debugSettings.dspBufferSize = DSPBufferSize::Large;
    hub.SaveDebugSettings();

    PlayerDataManager next;
    EXPECT_FALSE(next.debugSettings.autoHitNotes);
    next.LoadDebugSettings();
    EXPECT_TRUE(next.debugSettings.autoHitNotes);
    EXPECT_EQ(next.debugSettings.dspBufferSize, DSPBufferSize::Large);
    next.ResetDebugSettings();
    EXPECT_FALSE(next.debugSettings.autoHitNotes);
}

TEST(PlayerDataManager, FullDiskStopsNothing) {
    engine::LogCapture log;
    engine::FrameLoop loop;                                              // takes the open file along when it ends
    const auto blocked = engine::DataFolder() / "player_data.json.new";  // where the file would be written first
    std::filesystem::create_directories(blocked / "folder");
    PlayerDataManager hub;
    hub.PlayerPreference().musicVolume = 0.25f;
    hub.SavePlayerPreference();
    EXPECT_EQ(log.Lines().size(), 1u);

    std::filesystem::remove_all(blocked);
    hub.SaveDebugSettings();  // any later save keeps the settings too
    auto stored = engine::SaveFile("player_data.json").Load("playerPreferenceData");
    EXPECT_EQ(engine::FromJson<PlayerPreference>(stored.value()).musicVolume, 0.25f);
}

TEST(PlayerDataManager, EditionSwitches) {
    struct Case {
        Edition edition;
        bool tv;
        PlatformCategory category;
    };
    for (auto& [edition, tv, category] : std::initializer_list<Case>{
             {Edition::Android, false, PlatformCategory::Mobile},
             {Edition::AndroidTv, true, PlatformCategory::Mobile},
             {Edition::BrevantTv, true, PlatformCategory::Brevant},
             {Edition::Marvane, true, PlatformCategory::Marvane},
             {Edition::Ostrel, false, PlatformCategory::Ostrel},
             {Edition::Desktop, false, PlatformCategory::Steam},
         }) {
        SetEdition(edition);
        EXPECT_EQ(PlayerDataManager::UseTvBehaviour(), tv);
        EXPECT_EQ(PlayerDataManager::GetPlatformCategory(), category);
    }
}
