#include "game/core/edition.h"

#include <SDL_video.h>

#include <initializer_list>

#include "engine/objects/enum_names.h"

namespace Durazi {

static Edition edition = Edition::Desktop;

Edition CurrentEdition() {
    return edition;
}
void SetEdition(Edition newEdition) {
    edition = newEdition;
}
void SetEdition(std::string_view name) {
    std::string known;
    for (auto& entry : engine::EnumTableOf<Edition>()) {
        if (entry.name == name) return SetEdition(Edition(entry.value));
        known += " " + std::string(entry.name);
    }
    throw std::invalid_argument("there is no edition '" + std::string(name) + "'; known are:" + known);
}

static bool IsOneOf(std::initializer_list<Edition> editions) {
    return std::find(editions.begin(), editions.end(), edition) != editions.end();
}

bool PlatformUtils::IsEditor() {
    return edition == Edition::Editor;
}
bool PlatformUtils::IsOnIosDevice() {
    return edition == Edition::Ios;
}
bool PlatformUtils::IsOnAndroidDevice() {
    return IsOneOf({Edition::Android, Edition::AndroidTv, Edition::BrevantTv, Edition::Marvane, Edition::Ostrel});
}
bool PlatformUtils::IsOnStandaloneWindowsDevice() {
    return edition == Edition::Windows;
}
bool PlatformUtils::IsOnStandaloneMacOsDevice() {
    return edition == Edition::MacOs;
}
bool PlatformUtils::IsProdBuildOnMacOrPC() {
    return IsOneOf({Edition::Desktop, Edition::Windows, Edition::MacOs, Edition::Steam});
}
bool PlatformUtils::IsProduction() {
    return !IsOneOf({Edition::Development, Edition::Editor});
}
bool PlatformUtils::IsOnBrevantTv() {
    return edition == Edition::BrevantTv;
}
bool PlatformUtils::IsOnMarvane() {
    return edition == Edition::Marvane;
}
bool PlatformUtils::IsOnOstrel() {
    return edition == Edition::Ostrel;
}
bool PlatformUtils::IsSteam() {
    return edition == Edition::Steam;
}
bool PlatformUtils::IsOnTv() {
    return edition == Edition::AndroidTv;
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
