// The song or chapter that the launch options ask for, played without any menu.
#pragma once
#include "game/content/config/gameplay_config.h"

namespace Durazi {

// What --song with --mode and --difficulty, or --chapter says, both with --players, or nothing. Throws with a text for
// the player when there is no such song, chapter or chart.
std::optional<GameplayConfig> GameplayConfigAtLaunch();

}  // namespace Durazi
