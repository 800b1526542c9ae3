// Who plays in tests, tools and films. All of them need the services of a scene.
#pragma once
#include "game/gameplay/end_game_info.h"

namespace Durazi {

void BecomeKnownPlayer();  // the menus begin at home, and nothing lies over it
// Has also played every chart once, not always well, and has seen what is only told once.
void BecomeExperiencedPlayer();

// A play of two and a half minutes. A weakness of 0 earns an S, 1 an A, and so on.
std::shared_ptr<EndGameInfo> PlayOf(const engine::Asset<MusicInfo>& song, const BeatmapInfo& chart, int weakness);

}  // namespace Durazi
