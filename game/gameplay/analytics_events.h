// What analytics learns of plays.
#pragma once
#include "game/gameplay/end_game_info.h"

namespace Durazi {

struct AnalyticsManagerGamePlay {
    static void TrackEndGamePlay(const EndGameInfo& endGameInfo);
};

}  // namespace Durazi
