// An account for samples: the menus show it and change it, and nobody keeps it.
#pragma once
#include "game/playerdata/player_data_manager.h"

namespace Durazi {

template <class Backend>
Backend& UseSampleAccount(const engine::Owner& owner) {
    PlayerDataManager& player = *PlayerDataManager::Instance();
    auto made = std::make_unique<Backend>(player.sharedConfigs);
    Backend& backend = *made;
    backend.Initialize().Forget();
    backend.rewardJourneyDataProperty.Set(std::make_shared<RewardJourneyData>());
    backend.beatmapUnlockDataProperty.Set(std::make_shared<BeatmapUnlockData>());
    player.playFabBackendController = std::move(made);
    player.debugSettings.usePlayFabBackend = true;
    // Pages follow the local account, and then read the one in use.
    ForEach(owner, backend.playerServerDataProperty.Values(), [&player](auto& account) {
        player.localBackendController->playerServerDataProperty.Set(account);
    }).Forget();
    return backend;
}

}  // namespace Durazi
