// What the developer's panel shows of the player's data: the members of its records in their order, with their labels
// and choices.
#include "engine/base/log.h"
#include "engine/program/application.h"
#include "engine/sound/sound.h"
#include "game/devtools/switches/members.h"
#include "game/devtools/switches/operations.h"
#include "game/platform/steam_manager.h"
#include "game/playerdata/player_data_manager.h"
#include "game/playerdata/records/player_preference.h"
#include "game/tracking/camera/camera.h"

using namespace Durazi;

// The instance is used without a check, so the manager has to exist before a getter or an
// operation calls this. Building a table doesn't call it, since each use sits inside a lambda:
// getters run when the panel builds its rows, operations when their button is clicked.
static PlayerDataManager& Player() {
    return *PlayerDataManager::Instance();
}
// A template because the callers pass lambdas with an auto& parameter, which have no single
// function type. Operations on the player's preference go through here and not through the record
// that the panel was given, so the manager sees each change as one modification.
template <class Change>
static void ChangePreference(Change change) {
    Player().ScopedPlayerPreferenceModification(change);
}

// The members come in three kinds: a Property has only a getter, a Field is named by its text, and
// a Method is a call whose extra parameters the developer fills in. The lambdas capture nothing
// and get the record as their argument, so one table serves whichever DebugSettings the panel was
// opened with. Many ignore that argument because they act on the player or the whole program.
// Operations with AskFirstAttribute need a second click to confirm.
template <>
const Halix::Dev::MemberTable& Halix::Dev::MembersOf<DebugSettings>() {
    using Switches = DebugSettings;
    // Built on the first call and kept until the program ends. That matters because the reference
    // is returned and an operation still uses its Member after the panel is gone.
    // ApplyDspBufferSize shows why SaveBeforeInvokingAttribute exists: it reads dspBufferSize from
    // the record, so a 512 typed into that row must be saved first. Without the attribute the
    // panel closes unsaved, and edits in other rows are dropped.
    static const MemberTable table =
        MemberTable::Of<Switches>()
            // ---- to read
            .Property(
                "DebugConsole", [](const Switches&) { return Switches::DebugConsole(); }, CopyableTextAreaAttribute{10})
            .Property("AudioOutputType",
                      [](const Switches&) {
                          // The string row takes its value out with std::get<std::string>, so the
                          // name is handed over as a std::string of its own.
                          return std::string(engine::EnumName(DeviceAudioManager::Instance().PrimaryOutputDevice()));
                      })
            .Property(
                "AvailableResolutions", [](const Switches&) { return Maintenance::AvailableResolutions(); },
                CopyableTextAreaAttribute{5})
            .Property(
                "ServerUserId",
                [](const Switches&) { return Player().BackendController().playerServerDataProperty.Get().RemoteId(); },
                CopyableTextAreaAttribute{1}, DebugOrder{2})
            .Property(
                "SteamId", [](const Switches&) { return SteamManager::Instance()->SteamId(); },
                CopyableTextAreaAttribute{1}, DebugOrder{2})
            .Property(
                "ClientAppVersion",
                [](const Switches&) { return Player().appVersionConfig->VersionStringForCheckUpdates(); },
                CopyableTextAreaAttribute{1}, DebugOrder{2})
            .Property(
                "LastServerException", [](const Switches&) { return Maintenance::LastServerException(); },
                CopyableTextAreaAttribute{5}, DebugOrder{2})
            .Property(
                "deepLinkMusicId", [](const Switches&) { return Maintenance::DeepLinkMusicId(); },
                CopyableTextAreaAttribute{1}, DebugOrder{3})
            .Property(
                "Ratings",
                [](const Switches&) {
                    // Puts the three ratings in one line that can be copied at once, in the order
                    // catch, slash, final, such as "C:3 S:4 F:5". It is a snapshot from when the
                    // row was built and doesn't follow later changes.
                    return engine::Format("C:{0} S:{1} F:{2}", Player().catchRating.Get(), Player().slashRating.Get(),
                                          Player().finalRating.Get());
                },
                CopyableTextAreaAttribute{1}, DebugOrder{4})
            .Property(
                "CurrentDspBufferSize", [](const Switches&) { return engine::Sounds().BlockFrames(); }, DebugOrder{5})
            .Property("WebcamDeviceName", [](const Switches&) { return Maintenance::WebcamDeviceName(); })

            // ---- switches
            .Field("showPerformanceData", DescriptionAttribute{"Show Debug FPS"}, VisibilityLevelAttribute{1})
            .Field("listeningMode", DescriptionAttribute{"Gameplay: Listening Mode"})
            .Field("justPoseMode", DescriptionAttribute{"Gameplay: Just Pose Mode"})
            .Field("gameplayHideComboText", DescriptionAttribute{"Gameplay: Hide Combo"})
            .Field("autoHitNotes", DescriptionAttribute{"Gameplay: Auto Hit Notes"})
            .Field("slashArrowStyleNumber", IntChoicesAttribute{{"Default", "Metal"}})
            .Field("poseModTypeNumber",
                   IntChoicesAttribute{{"None", "LongerArm", "ShortArm", "ReverseLeftRight", "ReverseUpDown",
                                        "PoseHorizontalScale20", "PoseRotation15", "PoseRotation45"}})
            .Field("beatmapModTypeNumber",
                   IntChoicesAttribute{{"None", "SlashDoorToAvoid", "SlashArrowToBullet", "SlashArrowToDownArrow",
                                        "SlashArrowToRing", "CatchSlideToTouch", "SlashAvoidToUpAvoid"}})
            .Field("enableLifeSystem", DescriptionAttribute{"Gameplay: Life System"})
            .Field("useCircleLaneStyleInCatch", DescriptionAttribute{"Gameplay: Circle Lane Style For Catch"})
            .Field("overrideDateTime", DateTimeTicksAttribute{})
            .Field("dspBufferSize", DebugOrder{5})

            // ---- operations
            .Method("UnblockPlayTesting", [](Switches& switches) { switches.unblocked = true; })
            .Method(
                "FactoryReset", [](Switches&) { Maintenance::FactoryReset(); }, DebugOrder{0},
                SaveBeforeInvokingAttribute{}, AskFirstAttribute{})
            .Method(
                "RefreshBackendData", [](Switches&) { Player().BackendController().Refresh().Forget(); }, DebugOrder{1})
            .Method(
                "ReloadMainScene", [](Switches&) { Maintenance::ReloadMainScene(); }, DebugOrder{1},
                SaveBeforeInvokingAttribute{})
            .Method(
                "ApplyDspBufferSize",
                [](Switches& switches) { Maintenance::ApplyDspBufferSize(switches.dspBufferSize); }, DebugOrder{5},
                SaveBeforeInvokingAttribute{})
            .Method("ClearOnBoardingPreferences",
                    [](Switches&) {
                        // The outer lambda ignores the switches, as this state belongs to the
                        // player's preference. It runs on the first click, whereas
                        // ClearAppStatePreference, which calls Reset on appState itself, asks
                        // first.
                        ChangePreference([](auto& preference) { preference.appState.ClearOnboardingPreference(); });
                    })
            .Method(
                "ClearBookJourneyData", [](Switches&) { Player().ResetBookJourneyData(); }, AskFirstAttribute{})
            .Method(
                "ClearRewardJourneyData", [](Switches&) { Player().localBackendController->ResetRewardJourneyData(); },
                AskFirstAttribute{})
            .Method(
                "ClearAprilFool2023Song",
                [](Switches&) {
                    // Sets back this one flag and leaves the rest of appState as it is.
                    ChangePreference([](auto& preference) { preference.appState.hasStartedAprilFool2023Song = false; });
                })
            .Method(
                "ClearAppStatePreference",
                [](Switches&) { ChangePreference([](auto& preference) { preference.appState.Reset(); }); },
                AskFirstAttribute{})
            .Method("ClearTooltipsPreference",
                    [](Switches&) { ChangePreference([](auto& preference) { preference.tooltips.Reset(); }); })
            .Method(
                "ClearBeatmapUnlockData", [](Switches&) { Player().localBackendController->ClearBeatmapUnlockData(); },
                AskFirstAttribute{})
            .Method("ClearWhatsNewState",
                    [](Switches&) {
                        ChangePreference([](auto& preference) { preference.appState.lastReadWhatsNewVersion = ""; });
                    })
            .Method("ResetShopDailySpecialData", [](Switches&) { Player().ResetShopDailySpecialData(); })
            .Method(
                "ScreenCapture", [](Switches&) { Maintenance::ScreenCapture(); }, DebugOrder{8})
            .Method("ResetSurveyState",
                    [](Switches&) {
                        // Like the song flag above, a single field is changed, so no confirmation
                        // is asked.
                        ChangePreference([](auto& preference) { preference.appState.hasShownSurvey = false; });
                    })
            .Method("ResetPopupPromotionState",
                    [](Switches&) {
                        ChangePreference([](auto& preference) { preference.appState.lastPopupPromotionDateTime = 0; });
                    })
            .Method("SetFrameRate", [](Switches&, int frameRate) { engine::App().frameLimit = frameRate; })
            .Method("SetAudioVolume",
                    [](Switches&, float volume) { engine::Sounds().SetMasterVolume(std::clamp(volume, 0.f, 1.f)); })
            .Method("SetVSync", [](Switches&, int rate) { Maintenance::SetVSync(rate); })
            .Method("AskWebCamPermission",
                    [](Switches&) { Lumora::DeviceQuery::RequestCameraPermission(engine::Program()).Forget(); })
            .Method("SetSteamAchievement",
                    [](Switches&, std::string achievementName) {
                        // The name arrives exactly as typed, including spaces at its ends, because
                        // text arguments aren't trimmed. Number arguments, as for SetFrameRate,
                        // are: " 60 " gives 60, and text that is no number gives 0.
                        SteamManager::Instance()->SetAchievement(achievementName);
                    })
            .Method(
                "ResetAllSteamStatsAndAchievement",
                [](Switches&) { SteamManager::Instance()->ResetAllStatsAndAchievement(); }, AskFirstAttribute{})
            .Method("FakeSteamInitializedState",
                    [](Switches&, int state) { SteamManager::Instance()->FakeSteamInitializedState(state); })
            .Method("PrintGameStatsRecordsData",
                    [](Switches&) {
                        // The JSON is passed as an argument and not as the format, since its own
                        // braces would otherwise be taken for placeholders.
                        engine::LogInfo("{0}", engine::ToJson(Player().BackendController().gameStatsRecord.Get()));
                    })
            .Method("PrintActivityTrackerData", [](Switches&) { Maintenance::PrintActivityTrackerData(); })
            .Method("TestPlayFabTimeout", [](Switches&) { Maintenance::TestServerTimeout(); })
            .Method("TestVSyncCount", [](Switches&, int option) { Maintenance::SetVSync(option); });
    return table;
}

// Has operations only, so saving the panel writes nothing into this record. They act on the very
// object given to PopulateRows, while ClearTooltipsPreference in the switches' table goes through
// ChangePreference.
template <>
const Halix::Dev::MemberTable& Halix::Dev::MembersOf<TooltipsPreference>() {
    // The panel passes its target on as a void*, so nothing checks the type at the call. It fits
    // because PopulateRows uses the same T for the record and for MembersOf, and the type named in
    // Of must be that T as well.
    static const MemberTable table =
        MemberTable::Of<TooltipsPreference>()
            .Method("Reset", [](TooltipsPreference& tooltips) { tooltips.Reset(); })
            .Method("DisableAll", [](TooltipsPreference& tooltips) { tooltips.DisableAll(); });
    return table;
}

// Made of fields alone, so each one is written back on every save, touched or not. The fields are
// named by text: renaming one in the record means changing its entry here too.
template <>
const Halix::Dev::MemberTable& Halix::Dev::MembersOf<MiscellaneousPreference>() {
    // The names given for poseDetectorProcessorIndex are what the dropdown shows; the number
    // paired with the chosen name is what gets stored. A stored number that has no name selects
    // nothing, and saving writes that same number back until a name is picked.
    static const MemberTable table =
        MemberTable::Of<MiscellaneousPreference>()
            .Field("skipPhoneHeightInstruction", DescriptionAttribute{"Setup: Skip Phone Height Instruction"})
            .Field("phoneHeightOnlyAskOncePerAppSession",
                   DescriptionAttribute{"Setup: Phone Height Only Ask Once Per App Session"})
            .Field("skipTiltSetup", DescriptionAttribute{"Setup: Skip Phone Tilt Check"})
            .Field("skipPlayerPositionSetup", DescriptionAttribute{"Setup: Skip Player Position Check"})
            .Field("skipActionSetup", DescriptionAttribute{"Setup: Skip Slash/Catch to Start"})
            .Field("disableInGameWarnings", DescriptionAttribute{"Setup: Disable in-game warnings"})
            .Field("poseDetectorProcessorIndex", IntChoicesAttribute{{"GPU", "NNAPI", "CPU"}});
    return table;
}

// The target here is a controller and not a plain record, which PopulateRows accepts just the
// same. Its two operations call static functions and ignore the account they are given. Only
// clearing asks first; exporting starts at once.
template <>
const Halix::Dev::MemberTable& Halix::Dev::MembersOf<LocalBackendController>() {
    using Account = LocalBackendController;
    // BackupPlayRecords is reached through a getter and a setter instead of a field. The setter
    // runs on every save, even if the box wasn't touched, so it must cope with being given the
    // value that is already set.
    static const MemberTable table =
        MemberTable::Of<Account>()
            .WritableProperty(
                "BackupPlayRecords", [](const Account& account) { return account.BackupPlayRecords(); },
                [](Account& account, bool backup) { account.SetBackupPlayRecords(backup); })
            .Method("ExportPlayRecords", [](Account&) { Account::ExportPlayRecords(); })
            .Method("ClearPlayRecords", [](Account&) { PlayRecordDatabase::ClearPlayRecords(); }, AskFirstAttribute{});
    return table;
}
