// The song that the launch options ask for, played without any menu.
#pragma once
#include "game/content/config/gameplay_config.h"

namespace Durazi {

// What --song, --mode, --difficulty and --players say, or nothing. Throws with a text for the player when there is no
// such song or chart.
std::optional<GameplayConfig> GameplayConfigAtLaunch();

}  // namespace Durazi
