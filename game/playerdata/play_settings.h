// The player's settings and look as a play gets them: by value, when it begins.
#pragma once
#include "game/core/debug_settings.h"
#include "game/playerdata/records/player_preference.h"

namespace Durazi {

class PlayerDataManager;

struct PlaySettings {
    struct Look {
        AvatarType avatar{};
        HatSkinType hat{};
        FaceSkinType face{};
    };

    PlayerPreference preference;
    std::array<Look, 2> looks;                                  // by player
    const DebugSettings* switches = &DebugSettings::AtStart();  // the developer's act while a song runs

    static PlaySettings Of(PlayerDataManager& player);

    // The `CatchStickFigureConfig` or `SlashStickFigureConfig` of a player.
    int StickFigureConfig(GameModeType gameModeType, int playerIndex) const;
};

}  // namespace Durazi
