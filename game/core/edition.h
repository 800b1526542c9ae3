// Which edition of the game this is, and on what it runs. Code asks these predicates, never the build itself.
#pragma once
#include <initializer_list>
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

struct PlatformUtils {
    static bool IsEditor() { return IsOneOf({Edition::Editor}); }
    static bool IsOnIosDevice() { return IsOneOf({Edition::Ios}); }
    static bool IsOnAndroidDevice() {
        return IsOneOf({Edition::Android, Edition::AndroidTv, Edition::BrevantTv, Edition::Marvane, Edition::Ostrel});
    }
    static bool IsOnStandaloneWindowsDevice() { return IsOneOf({Edition::Windows}); }
    static bool IsOnStandaloneMacOsDevice() { return IsOneOf({Edition::MacOs}); }
    static bool IsProdBuildOnMacOrPC() {  // a production build for any desktop system
        return IsOneOf({Edition::Desktop, Edition::Windows, Edition::MacOs, Edition::Steam});
    }
    static bool IsProduction() { return !IsOneOf({Edition::Development, Edition::Editor}); }
    static bool IsOnBrevantTv() { return IsOneOf({Edition::BrevantTv}); }
    static bool IsOnMarvane() { return IsOneOf({Edition::Marvane}); }
    static bool IsOnOstrel() { return IsOneOf({Edition::Ostrel}); }
    static bool IsSteam() { return IsOneOf({Edition::Steam}); }
    static bool IsOnTv() { return IsOneOf({Edition::AndroidTv}); }
    static bool IsOnTVDisplay();  // more than one display is connected now

private:
    static bool IsOneOf(std::initializer_list<Edition> editions);
};

struct DeviceUtils {  // there is no build for devices with these
    static bool IsUsingA12OrAboveChip() { return false; }
    static bool IsIPad() { return false; }
};

}  // namespace Durazi
