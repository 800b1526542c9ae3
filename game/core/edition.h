// Which edition of the game this is, and on what it runs. Code asks these predicates, never the build itself.
#pragma once
namespace Durazi {

// The Linux desktop counts as a production desktop build. The launch option --edition chooses another one, to see how
// it behaves.
enum class Edition {
    Desktop,
    Development,  // a desktop build that is not for players
    Editor,
    Windows,
    MacOs,
    Steam,
    Ios,
    Android,
    AndroidTv,
    BrevantTv,
    Marvane,
    Ostrel
};
Edition CurrentEdition();
void SetEdition(Edition edition);  // for tests

namespace PlatformUtils {
bool IsEditor();
bool IsOnIosDevice();
bool IsOnAndroidDevice();
bool IsOnStandaloneWindowsDevice();
bool IsOnStandaloneMacOsDevice();
bool IsProdBuildOnMacOrPC();  // a production build for any desktop system
bool IsProduction();
bool IsOnBrevantTv();
bool IsOnMarvane();
bool IsOnOstrel();
bool IsSteam();
bool IsOnTv();
bool IsOnTVDisplay();  // more than one display is connected now
}  // namespace PlatformUtils

namespace DeviceUtils {
bool IsUsingA12OrAboveChip();
bool IsIPad();
}  // namespace DeviceUtils

}  // namespace Durazi
