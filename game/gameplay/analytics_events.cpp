#include "game/gameplay/analytics_events.h"

#include "game/playerdata/analytics_events.h"
#include "game/playerdata/player_data_manager.h"

namespace Durazi {

void AnalyticsManagerGamePlay::TrackEndGamePlay(const EndGameInfo& info) {
    auto properties = AnalyticsPropertiesOf(info.gameplayConfig);
    properties.Add("end_game_reason", std::string(engine::EnumName(info.endGameReason)));
    const auto player = PlayerDataManager::Instance()->GetUserAnalyticsProfile();
    for (auto& [key, value] : UserAnalyticsProfileAnalyticsExtension::GetAnalyticsProperties(player))
        properties.Set(key, value);
    AnalyticsManager::Instance().TrackEvent("end_game_play", properties);
}

}  // namespace Durazi
