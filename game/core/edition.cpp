/*
 * Keeps one edition for the whole process and answers the platform questions by looking it up in
 * short lists. The value comes from the launch option, or is Desktop without one, and SetEdition
 * can replace it at any time.
 */
#include "game/core/edition.h"

#include <SDL_video.h>

#include "engine/objects/enum_names.h"
#include "engine/program/launch.h"

namespace Durazi {

static Edition Named(std::string_view name) {
    std::string known;
    for (auto& entry : engine::EnumTableOf<Edition>()) {
        if (entry.name == name) return Edition(entry.value);
        // Gathers the names passed on the way, so that a failed search can list them all.
        known += " " + std::string(entry.name);
    }
    throw std::invalid_argument("there is no edition '" + std::string(name) + "'; known are" + known);
}
// The result is dropped, as the call serves only to throw on an unknown name.
static engine::LaunchOption option("--edition", "NAME", "behaves like another edition: Steam, BrevantTv, Android ...",
                                   [](const std::string& name) { Named(name); });

static Edition& Current() {
    // The option is read once, at the first question, even if that is a call of SetEdition.
    static Edition edition = option ? Named(option.Text()) : Edition::Desktop;
    return edition;
}
Edition CurrentEdition() {
    return Current();
}
void SetEdition(Edition edition) {
    Current() = edition;
}

bool PlatformUtils::IsOneOf(std::initializer_list<Edition> editions) {
    return std::find(editions.begin(), editions.end(), Current()) != editions.end();
}
bool PlatformUtils::IsOnTVDisplay() {
    return SDL_GetNumVideoDisplays() > 1;
}

}  // namespace Durazi
