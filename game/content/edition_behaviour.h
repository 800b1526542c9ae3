// How the game behaves on what it runs, beyond the edition itself: a desktop with the profile of a television plays
// like one.
#pragma once

namespace Durazi {

enum class PlatformCategory { Mobile, Steam, Brevant, Marvane, Ostrel };

struct EditionBehaviour {
    static bool UseTvBehaviour();
    static bool UseMacOrPcBehaviour();
    static bool UseBrevantTvBehaviour();
    static bool UseMarvaneBehaviour();
    static bool UseNewSkinSystem() { return true; }
    static bool Is2PEnabled() { return true; }
    static PlatformCategory GetPlatformCategory();
};

}  // namespace Durazi
