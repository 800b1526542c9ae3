// Picks a song for players who can't decide.
#pragma once
#include "game/content/config/music_info.h"

namespace Durazi {

class RandomMusicSelector {
public:
    // Favours songs that were not played yet with this mode and difficulty, never repeats the previous pick, and leaves
    // out the given songs; the previous pick is added to them. Null when no offered song is unlocked.
    static engine::Asset<MusicInfo> GenerateRandomSong(GameModeType gameModeType, BeatmapDifficulty beatmapDifficulty,
                                                       std::vector<std::string>* excludedMusicInfoId = nullptr);

    static constexpr int notPlayedMusicWeight = 5, playedMusicWeight = 3, apMusicWeight = 1;
};

}  // namespace Durazi
