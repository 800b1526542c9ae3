// Stands in for ears and for a test dancer: every complaint names its place.
#pragma once
#include <set>
#include <string>
#include <vector>

#include "dance.h"
#include "sound.h"

namespace songs {

struct Verdict {
    std::vector<std::string> figures, complaints;
};

void JudgeScore(const Song& song, Verdict& verdict);                        // do the tunes fit their chords?
void JudgeSound(const Song& song, const Stereo& sound, Verdict& verdict);   // loudness, balance, width, tempo, tune
void JudgeCharts(const Song& song, const Stereo& sound, Verdict& verdict);  // can it be danced, and is it on the music?

// Kinds of moves that none of these songs uses.
std::vector<std::string> UnusedMoves(const std::vector<Song>& songs);

}  // namespace songs
