#include "game/tracking/game_viewport.h"

namespace Lumora {

GameViewportController& GameViewportController::Shared() {
    static GameViewportController controller;
    return controller;
}

}  // namespace Lumora
