// What the player has earned on the charts of one song, in one mode.
#pragma once
#include "game/content/config/music_info.h"
#include "game/playerdata/records/play_record.h"

namespace Durazi {

struct EndGameInfo;

class SongAchievementRecords {
public:
    using Badge = SongBadge;
    static constexpr int totalBadges = 9;  // of a chart

    struct PerDifficultyRecord {
        const Durazi::BeatmapInfo* beatmapInfo = nullptr;
        BitVector badges;
        int Count() const { return badges.Count(); }
        bool operator[](Badge badge) const { return badges.Contains(badge); }
    };

    static SongAchievementRecords Compute(GameModeType gameModeType, const MusicInfo& musicInfo);
    static SongAchievementRecords Compute(const EndGameInfo& endGameInfo);
    // Null when the player has no such chart, or has never finished it.
    const PerDifficultyRecord* GetRecordFor(BeatmapDifficulty difficulty) const;

private:
    std::map<BeatmapDifficulty, PerDifficultyRecord> recordDict_;
};

}  // namespace Durazi
