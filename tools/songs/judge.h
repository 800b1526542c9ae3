// Stands in for ears and for a test dancer: every complaint names its place.
#pragma once
#include <string>
#include <vector>

#include "dance.h"
#include "measure.h"

namespace songs {

struct Verdict {
    std::vector<std::string> figures, complaints;
    std::vector<std::string> impossible;  // with file and line; complaints are advice
};

void JudgeScore(const Song& song, Verdict& verdict);  // do the tunes fit their chords?
// Loudness, balance, width and tempo: does the tune lead?
void JudgeSound(const Song& song, const Stereo& sound, const Onsets& onsets, Verdict& verdict);
// Of a recording only what its musician can mend: does it keep the tempo of the score, and begin with it?
void JudgeRecording(const Song& song, const Stereo& sound, const Onsets& onsets, Verdict& verdict);
void JudgeCharts(const Song& song, const Onsets& onsets, Verdict& verdict);  // can it be danced, and to the music?

// By what a song is known among others.
struct Character {
    std::string song, form;  // the lengths of its sections, in bars
    double hook;             // seconds until its hook, the refrain's first bar of tune, is first played
    std::vector<std::pair<std::string, Rhythm>> refrains;
};
Character CharacterOf(const Song& song, const Stereo& sound);
void JudgeCharacters(const std::vector<Character>& songs, Verdict& verdict);  // would one take two for the same band?

// Kinds of moves that none of these songs uses.
std::vector<std::string> UnusedMoves(const std::vector<Song>& songs);

}  // namespace songs
