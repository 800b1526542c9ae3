// The developer's switches: one record a run, read at the moment of use.
#pragma once
#include "engine/objects/fields.h"

namespace Durazi {

enum class BackendEnvironment { PrivateBeta, Staging, Production };
enum class DSPBufferSize { VerySmall = 128, Small = 256, Medium = 512, Large = 1024, VeryLarge = 2048, Ultra = 4096 };

class DebugSettings {
public:
    bool showPerformanceData = false;
    bool showGameplayTime = false;
    bool useDebugSongList = false;
    bool listeningMode = false;  // the song plays without tracking the player
    bool justPoseMode = false;   // after set-up no chart runs
    bool gameplayHideComboText = false;
    bool autoHitNotes = false;
    bool autoFlipVInCameraInput = false;
    bool autoFlipHInCameraInput = false;
    bool turnOnSceneExplosion = false;
    bool disablePrePlayCustomization = false;
    bool useLocalApiServer = false;
    bool forceDisplayCameraInputInSettings = false;
    bool usePlayFabBackend = false;  // off: the account lives on this machine
    BackendEnvironment backendEnvironment = BackendEnvironment::Production;
    bool fakePlayFabOutage = false;
    int slashArrowStyleNumber = 1;  // 0 default, 1 metal
    bool useFastChromaticAberration = false;
    // 0 none, 1 longer arms, 2 shorter arms, 3 left and right swapped, 4 up and down swapped, 5 twice as wide,
    // 6 and 7 turned by 15 and 45 degrees
    int poseModTypeNumber = 0;
    // 0 none, 1 door to avoid, 2 arrow to bullet, 3 arrow to down arrow, 4 arrow to ring, 5 slide to touch, 6 avoid to
    // up avoid
    int beatmapModTypeNumber = 0;
    float largeSlashMultiplier = 1;
    float lifeBarRecoverySpeed = 0.01f;  // for a perfect hit; a good one gives half
    float lifeBarDamageSpeed = 0.16f;
    bool enableLifeSystem = false;
    bool enableGoalUI = true;
    bool useCircleLaneStyleInCatch = false;
    bool unblocked = true;
    bool showDownloadDialog = false;
    std::string accountRecoveryCode = "NA";
    bool skipStarFlyingScreen = false;
    bool skipExpPageInSummary = false;
    bool useOverrideDateTime = false;
    int64_t overrideDateTime = 0;  // ticks of 100 ns since 1 January of year 1, UTC
    bool use234For2P = false;
    bool autoStartAtWelcomeScreen = false;
    DSPBufferSize dspBufferSize{};  // 0: the device's own

    void Fields(engine::FieldList& f);

    // What a run begins with: the defaults, and what the launch options say.
    static DebugSettings& AtStart();
    static bool IsSetAtStart(std::string_view name);  // by --switch

    // "autoHitNotes" or "lifeBarDamageSpeed=0.5": one switch as the launch option writes it. Throws with a text that
    // names what is wrong.
    void Set(std::string_view assignment);

    // The developer's console: the newest 30 lines, newest first.
    static std::string DebugConsole();
    static void LogDebugLine(std::string line);
};

}  // namespace Durazi

template <>
const engine::EnumTable& engine::EnumTableOf<Durazi::DSPBufferSize>();
