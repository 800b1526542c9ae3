#include "game/menus/results/song_achievement_records.h"

#include "game/gameplay/end_game_info.h"
#include "game/playerdata/player_data_manager.h"

namespace Durazi {

SongAchievementRecords SongAchievementRecords::Compute(GameModeType gameModeType, const MusicInfo& musicInfo) {
    const auto& account = PlayerDataManager::Instance()->BackendController();
    SongAchievementRecords records;
    for (const auto difficulty : {BeatmapDifficulty::Easy, BeatmapDifficulty::Normal, BeatmapDifficulty::Hard}) {
        if (!musicInfo.IsUnlocked(account.BeatmapUnlockData(), gameModeType, difficulty)) continue;
        const AllTimeBestRecord* best =
            account.playerSongRecordsDataProperty.Get()->GetAllTimeBestRecord(musicInfo.id, gameModeType, difficulty);
        if (!best) continue;
        records.recordDict_[difficulty] = {musicInfo.BeatmapInfoWithFilter(gameModeType, difficulty), best->badges};
    }
    return records;
}
SongAchievementRecords SongAchievementRecords::Compute(const EndGameInfo& endGameInfo) {
    return Compute(endGameInfo.gameplayConfig.GameModeType(), *endGameInfo.gameplayConfig.musicInfo);
}

const SongAchievementRecords::PerDifficultyRecord* SongAchievementRecords::GetRecordFor(
    BeatmapDifficulty difficulty) const {
    const auto found = recordDict_.find(difficulty);
    return found == recordDict_.end() ? nullptr : &found->second;
}

}  // namespace Durazi
