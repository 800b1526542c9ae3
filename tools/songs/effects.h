// What the mix does to whole tracks: rooms, echoes, and the tools that bring a song to its loudness.
#pragma once
#include "sound.h"

namespace songs {

struct Hall {
    double seconds;   // to one thousandth
    double size;      // 1: delays of 31 to 83 ms
    double damping;   // how fast the highs go, 0 to 1
    double predelay;  // seconds
};
Stereo Reverb(const Stereo& dry, const Hall& hall);               // only what the room answers
Stereo Echo(const Stereo& dry, double seconds, double feedback);  // from side to side
void Compress(Stereo& sound, double thresholdDecibels, double ratio);
void SoftClip(Stereo& sound);  // rounds what is over half of full scale
void Limit(Stereo& sound, double ceiling);

}  // namespace songs
