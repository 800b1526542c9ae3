#include "game/playerdata/localization.h"

#include <stdexcept>

#include "game/playerdata/player_data_manager.h"

template struct engine::Registered<Durazi::DifficultyNameSelector>;
template struct engine::Registered<Durazi::SortNameSelector>;

namespace Durazi {

std::string BeatmapDifficultyLocalizationExtension::GetLocalizedString(BeatmapDifficulty beatmapDifficulty) {
    switch (beatmapDifficulty) {
        case BeatmapDifficulty::Easy:
            return TableNameMethods::GetLocalizedString("diff_easy");
        case BeatmapDifficulty::Normal:
            return TableNameMethods::GetLocalizedString("diff_normal");
        case BeatmapDifficulty::Hard:
            return TableNameMethods::GetLocalizedString("diff_hard");
    }
    throw std::out_of_range("beatmapDifficulty");
}

std::optional<std::string> LocalizationHelper::GetPlayerPrefLocale() {
    const std::string& chosen = PlayerDataManager::Instance()->PlayerPreference().selectedLocaleName;
    const std::string locale = chosen.empty() ? Localization::Instance().selectedLocale.Get() : chosen;
    const bool isKnown = std::ranges::count(Localization::Languages(), locale, &Language::locale);
    return isKnown ? std::optional(locale) : std::nullopt;
}
void LocalizationHelper::SpeakPlayersLanguage() {
    if (const auto locale = GetPlayerPrefLocale()) SetLocaleOnSettings(*locale);
}
void LocalizationHelper::SetLocaleOnSettings(const std::string& locale) {
    Localization::Instance().selectedLocale.Set(locale);
    PlayerDataManager::Instance()->appViewState.selectedLocale.Set(locale);
}
void LocalizationHelper::SavePlayerPrefLocale(const std::string& locale) {
    PlayerDataManager::Instance()->ScopedPlayerPreferenceModification(
        [&](PlayerPreference& preference) { preference.selectedLocaleName = locale; });
}

}  // namespace Durazi
