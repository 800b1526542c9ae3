#include "game/gameplay/analytics_events.h"

#include <SDL_video.h>

#include "game/playerdata/analytics_events.h"

namespace Durazi {

using AnalyticsExtensions::NameOf;

AnalyticsExtensions::Properties AnalyticsExtensions::GetAnalyticsProperties(const EndGameInfo& info) {
    Properties properties{{"end_game_reason", NameOf(info.endGameReason)},
                          {"duration_since_music_start", info.durationSinceMusicStart},
                          {"has_new_achievements", info.HasNewBadges()},
                          {"has_goals", info.HasGoals()},
                          {"has_passed_all_goals", info.HasPassedAllGoals()},
                          {"device_setup_height_option", NameOf(info.deviceSetupHeightOption)},
                          {"player_display", info.playerDisplay},
                          {"avatar_type", NameOf(info.avatarType)}};
    properties.Merge(GetAnalyticsProperties(info.gameplayConfig));
    for (auto& [goal, state] : info.goalStateByGoal)
        properties.Set("goal_" + NameOf(goal) + "_state", NameOf(state->Type()));
    properties.Merge(GetAnalyticsProperties(info.stats));
    return properties;
}

void AnalyticsManagerGamePlay::TrackEndGamePlay(const EndGameInfo& endGameInfo, const UserAnalyticsProfile& player) {
    auto properties = AnalyticsExtensions::GetAnalyticsProperties(endGameInfo);
    properties.Merge(ProductAnalyticsValue(UserAnalyticsProfileAnalyticsExtension::GetAnalyticsProperties(player)));
    properties.Set("num_displays", SDL_GetNumVideoDisplays());
    properties.Set("audio_source", NameOf(DeviceAudioManager::Instance().PrimaryOutputDevice()));
    TrackEvent("end_game_play", properties);
}

}  // namespace Durazi
