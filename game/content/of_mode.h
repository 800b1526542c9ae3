// What belongs to one of the two ways to play.
#pragma once
#include <stdexcept>

#include "game/content/game_mode.h"

namespace Durazi {

template <class T>
T& OfMode(GameModeType gameModeType, T& ofCatch, T& ofSlash) {
    if (gameModeType == GameModeType::Catch) return ofCatch;
    if (gameModeType == GameModeType::Slash) return ofSlash;
    throw std::out_of_range("gameModeType");
}

}  // namespace Durazi
