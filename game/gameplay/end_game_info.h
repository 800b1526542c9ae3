// The result of one play: why it ended, what was played, and what it brought. It outlives the scene it came from, so it
// holds no object of that scene.
#pragma once
#include "engine/base/random.h"
#include "game/content/config/gameplay_config.h"
#include "game/gameplay/goal_state.h"
#include "game/gameplay/modifiers.h"
#include "game/gameplay/play_progress.h"

namespace Durazi {

enum class DeviceSetupHeightOption;

enum class EndGameReason {
    WholeSongFinish,
    Leave,
    Retry,
    LevelFailed  // the life gauge ran out
};

struct EndGameInfo {
    std::string playId = engine::NewUuid();
    EndGameReason endGameReason = EndGameReason::WholeSongFinish;
    GameplayConfig gameplayConfig;
    GameStats stats;  // player 1's
    std::optional<GameStats> player2Stats;
    std::vector<const GoalConfig*> goals;  // of the played chapter, which the configuration holds
    std::map<GoalType, std::shared_ptr<GoalState>> goalStateByGoal;
    std::vector<std::unique_ptr<const ModifierConfig>> modifierConfigs;
    float durationSinceMusicStart = 0;  // seconds: the furthest that the music came
    bool shouldCountGameStats = false;
    float noteSpeed = 1;
    std::string playerDisplay;  // how player 1 saw themselves: "Character", "Simple" or "Dots"
    AvatarType avatarType{};
    // These three are filled in after a finished song.
    bool isNewRecord = false;
    std::optional<AllTimeBestRecord> allTimeBestRecord;  // of the chart, with this play; none after its first one
    BitVector newBadges;
    // What the play means to the player's account, which fills it in.
    DeviceSetupHeightOption deviceSetupHeightOption{};
    GameExpChangeInfo gameExpChangeInfo;
    GameRatingChangeInfo gameRatingChangeInfo;

    static constexpr int EndGameExpMultiplier() { return 2; }
    int NumOfPlayers() const { return gameplayConfig.numOfPlayers; }
    BeatmapDifficulty Difficulty() const { return ToPlayRecord().difficulty; }  // of player 1's chart

    bool HasNewBadges() const { return newBadges.Count() > 0; }
    bool NewlyAcquiredBadge(SongBadge badge) const { return newBadges.Contains(badge); }
    bool PreviouslyHadBadge(SongBadge badge) const {
        return allTimeBestRecord && allTimeBestRecord->badges.Contains(badge) && !newBadges.Contains(badge);
    }
    bool HasGoals() const { return !goals.empty(); }
    bool HasPassedAllGoals() const;
    bool ShouldNotCountStar() const;
    bool ShouldShowKeepTrying() const;  // one player who didn't reach a clear grade

    PlayRecord ToPlayRecord() const;  // with today's date
};

}  // namespace Durazi
