#include "game/gameplay/end_game_info.h"

#include <chrono>

#include "engine/base/clock.h"

namespace Durazi {

bool EndGameInfo::HasPassedAllGoals() const {
    return std::ranges::all_of(goalStateByGoal, [](auto& goal) { return goal.second->Type() == GoalStateType::Done; });
}
bool EndGameInfo::ShouldNotCountStar() const {
    const auto tag = gameplayConfig.musicInfo->specialTag;
    return tag == MusicInfo::SpecialTag::Tutorial || tag == MusicInfo::SpecialTag::AprilFool2023;
}
bool EndGameInfo::ShouldShowKeepTrying() const {
    return NumOfPlayers() == 1 && !GameStatsGradeExtension::IsClear(stats.grade);
}

PlayRecord EndGameInfo::ToPlayRecord() const {
    PlayRecord record;
    record.gameModeType = gameplayConfig.GameModeType();
    if (auto* chart = gameplayConfig.GetBeatmapInfo(0)) {
        record.difficulty = chart->beatmapDifficulty;
        record.difficultyLevel = chart->beatmapDifficultyLevel;
        record.beatmapInfoId = chart->id;
    }
    record.musicInfoId = gameplayConfig.musicInfo->id;
    record.noteSpeed = noteSpeed;
    record.gameStats = stats;
    record.hasPlayer2 = player2Stats.has_value();
    record.player2GameStats = player2Stats;
    record.dontCountStar = ShouldNotCountStar();
    record.expMultiplier = EndGameExpMultiplier();
    record.durationSinceMusicStart = durationSinceMusicStart;

    using namespace std::chrono;
    const auto sinceYear1 = floor<days>(seconds(engine::CurrentClock().LocalTicks() / engine::Clock::ticksPerSecond));
    const year_month_day today = sys_days(year(1) / 1 / 1) + sinceYear1;
    record.playRecordYear = int(today.year());
    record.playRecordMonth = int(unsigned(today.month()));
    record.playRecordDay = int(unsigned(today.day()));
    return record;
}

}  // namespace Durazi
