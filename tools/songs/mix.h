// From a score to finished sound. Levels are loudness targets: every track is measured and set so many LU under the
// whole, so a sound can change without touching the mix.
#pragma once
#include "score.h"
#include "sound.h"

namespace songs {

constexpr double songLoudness = -14;  // LUFS
constexpr int mixThreads = 3;         // tracks played at once; each takes up to 80 MB

Stereo MixSong(const Song& song);

// One section alone, as a short sound for menus and hits; a loop ends where it begins.
Stereo MixClip(const Song& song, const Section& section);

}  // namespace songs
