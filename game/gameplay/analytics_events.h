// What analytics learns of plays.
#pragma once
#include "game/gameplay/end_game_info.h"
#include "game/platform/analytics_values.h"
#include "game/playerdata/records/user_analytics_profile.h"

namespace Durazi {

namespace AnalyticsExtensions {
// With the figures of player 1.
Halix::Platform::ProductAnalyticsValue GetAnalyticsProperties(const EndGameInfo& endGameInfo);
}  // namespace AnalyticsExtensions

struct AnalyticsManagerGamePlay {
    static void TrackEndGamePlay(const EndGameInfo& endGameInfo, const UserAnalyticsProfile& player);
};

}  // namespace Durazi
