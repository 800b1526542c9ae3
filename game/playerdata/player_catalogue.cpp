// What songs and books tell about this player. Their classes stand two floors below, where nobody knows a player.
#include "engine/base/clock.h"
#include "game/content/config/game_configs_manager.h"
#include "game/playerdata/player_data_manager.h"

namespace Durazi {

engine::Asset<engine::Texture> MusicInfo::GetMusicJacket() const {
    return GetMusicJacket(PlayerDataManager::Instance()->appViewState.selectedGameMode.Get());
}
bool MusicInfo::IsUnlocked(const BeatmapUnlockData& beatmapUnlockData, GameModeType gameModeType) const {
    return beatmapUnlockData.IsSongUnlocked(*this, gameModeType);
}
bool MusicInfo::IsUnlocked(const BeatmapUnlockData& beatmapUnlockData, GameModeType gameModeType,
                           BeatmapDifficulty difficulty) const {
    return beatmapUnlockData.IsChartUnlocked(*this, gameModeType, difficulty);
}
bool MusicInfo::IsLockedExpiredPopSong(const BeatmapUnlockData& beatmapUnlockData) const {
    return isExpiredAfter2025Apr && !IsUnlocked(beatmapUnlockData);
}
bool BookInfo::IsLocked() const {
    return PlayerDataManager::Instance()->playerStarCount.Get() < starRequirement;
}

std::vector<engine::Asset<MusicInfo>> MusicMenuConfig::GetAvailableMusicInfos() const {
    auto& player = *PlayerDataManager::Instance();
    std::vector<engine::Asset<MusicInfo>> songs;
    if (player.debugSettings.useDebugSongList) {
        std::ranges::copy_if(allMusicInfos, std::back_inserter(songs), [](auto& song) { return !song->IsTutorial(); });
        return songs;
    }
    auto& unlocks = player.BackendController().BeatmapUnlockData();
    int64_t now = player.debugSettings.useOverrideDateTime ? player.debugSettings.overrideDateTime
                                                           : engine::CurrentClock().UtcTicks();
    for (auto& id : GetSelectedMusicIds()) {
        auto song = ResolveMusicInfo(id);
        if (song->IsAvailableAt(now) && !song->IsLockedExpiredPopSong(unlocks)) songs.push_back(std::move(song));
    }
    return songs;
}

}  // namespace Durazi
