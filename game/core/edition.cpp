#include "game/core/edition.h"

#include <SDL_video.h>

#include <initializer_list>

#include "engine/objects/enum_names.h"
#include "engine/program/launch.h"

namespace Durazi {

static engine::LaunchOption option("--edition", "NAME", "behaves like another edition: Steam, BrevantTv, Android ...");

static Edition Named(std::string_view name) {
    std::string known;
    for (auto& entry : engine::EnumTableOf<Edition>()) {
        if (entry.name == name) return Edition(entry.value);
        known += " " + std::string(entry.name);
    }
    throw std::invalid_argument("there is no edition '" + std::string(name) + "'; known are" + known);
}
static Edition& Current() {
    static Edition edition = option ? Named(option.Text()) : Edition::Desktop;
    return edition;
}
Edition CurrentEdition() {
    return Current();
}
void SetEdition(Edition edition) {
    Current() = edition;
}

static bool Is(Edition edition) {
    return Current() == edition;
}
static bool IsOneOf(std::initializer_list<Edition> editions) {
    return std::find(editions.begin(), editions.end(), Current()) != editions.end();
}

bool PlatformUtils::IsEditor() {
    return Is(Edition::Editor);
}
bool PlatformUtils::IsOnIosDevice() {
    return Is(Edition::Ios);
}
bool PlatformUtils::IsOnAndroidDevice() {
    return IsOneOf({Edition::Android, Edition::AndroidTv, Edition::BrevantTv, Edition::Marvane, Edition::Ostrel});
}
bool PlatformUtils::IsOnStandaloneWindowsDevice() {
    return Is(Edition::Windows);
}
bool PlatformUtils::IsOnStandaloneMacOsDevice() {
    return Is(Edition::MacOs);
}
bool PlatformUtils::IsProdBuildOnMacOrPC() {
    return IsOneOf({Edition::Desktop, Edition::Windows, Edition::MacOs, Edition::Steam});
}
bool PlatformUtils::IsProduction() {
    return !IsOneOf({Edition::Development, Edition::Editor});
}
bool PlatformUtils::IsOnBrevantTv() {
    return Is(Edition::BrevantTv);
}
bool PlatformUtils::IsOnMarvane() {
    return Is(Edition::Marvane);
}
bool PlatformUtils::IsOnOstrel() {
    return Is(Edition::Ostrel);
}
bool PlatformUtils::IsSteam() {
    return Is(Edition::Steam);
}
bool PlatformUtils::IsOnTv() {
    return Is(Edition::AndroidTv);
}
bool PlatformUtils::IsOnTVDisplay() {
    return SDL_GetNumVideoDisplays() > 1;
}

// There is no build for devices with these.
bool DeviceUtils::IsUsingA12OrAboveChip() {
    return false;
}
bool DeviceUtils::IsIPad() {
    return false;
}

}  // namespace Durazi
