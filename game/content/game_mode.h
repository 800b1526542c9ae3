// The two ways to play, and how hard a chart is.
#pragma once

namespace Durazi {

enum class GameModeType { Slash, Catch };  // the lane mode, the hand-target mode
enum class BeatmapDifficulty { Easy, Normal, Hard };

}  // namespace Durazi
