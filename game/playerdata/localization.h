// Texts for the player's choices, and the language that they have chosen.
#pragma once
#include "game/core/localization.h"
#include "game/playerdata/records/player_preference.h"

namespace Durazi {

struct BeatmapDifficultyLocalizationExtension {
    static std::string GetLocalizedString(BeatmapDifficulty beatmapDifficulty);
};

class DifficultyNameSelector final : public EnumStringSelector<BeatmapDifficulty> {};
class SortNameSelector final : public EnumStringSelector<SortType> {};

struct LocalizationHelper {
    // The language of the settings, or the current one while none was chosen. None: there are no texts in it.
    static std::optional<std::string> GetPlayerPrefLocale();
    static void SpeakPlayersLanguage();  // one that the game no longer knows leaves the current one
    static void SetLocaleOnSettings(const std::string& locale);   // for now
    static void SavePlayerPrefLocale(const std::string& locale);  // for the next starts
};

}  // namespace Durazi
