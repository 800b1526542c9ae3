// Somebody who knows the game: the menus begin at home, and nothing lies over it.
#pragma once
#include "game/content/config/app_info.h"
#include "game/playerdata/player_data_manager.h"
#include "game/playerdata/records/player_preference.h"

namespace Durazi {

inline void BecomeKnownPlayer() {
    PlayerDataManager::Instance()->ScopedPlayerPreferenceModification([](PlayerPreference& preference) {
        preference.appState.MarkTutorialExited(GameModeType::Slash);
        preference.appState.lastReadWhatsNewVersion =
            engine::Content().Load<WhatsNewConfig>("config/whats_new")->LatestPageVersion();
    });
}

}  // namespace Durazi
