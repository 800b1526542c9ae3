// Stands in for ears and for a test dancer: every complaint names its place.
#pragma once
#include <string>
#include <vector>

#include "dance.h"
#include "measure.h"

namespace songs {

struct Verdict {
    std::vector<std::string> figures, complaints;
};

void JudgeScore(const Song& song, Verdict& verdict);  // do the tunes fit their chords?
// Loudness, balance, width and tempo: does the tune lead?
void JudgeSound(const Song& song, const Stereo& sound, const Onsets& onsets, Verdict& verdict);
void JudgeCharts(const Song& song, const Onsets& onsets, Verdict& verdict);  // can it be danced, and to the music?

// Kinds of moves that none of these songs uses.
std::vector<std::string> UnusedMoves(const std::vector<Song>& songs);

}  // namespace songs
