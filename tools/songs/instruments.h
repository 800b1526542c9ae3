// The synthesiser: plays one track's notes. The same score gives the same samples on every run.
#pragma once
#include "score.h"
#include "sound.h"

namespace songs {

Stereo PlayTrack(const Song& song, const Track& track, size_t samples);

}  // namespace songs
