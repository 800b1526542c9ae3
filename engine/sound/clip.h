// A decoded sound. Clips are decoded whole, so that a source can resume, seek and show its spectrum at once.
#pragma once
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

#include "engine/async/task.h"
#include "engine/objects/object.h"

namespace engine {

class Library;

class Clip final : public Object {
public:
    static constexpr int rate = 48000;  // frames a second, of every clip and of the mixer

    std::string name;              // the file's, without folder and ending
    std::vector<int16_t> samples;  // left and right in turn

    int64_t Frames() const { return int64_t(samples.size() / 2); }
    double Length() const { return double(Frames()) / rate; }  // seconds
};

// Decodes a file on the pool. One that is missing or damaged is logged and gives an empty clip: silence.
Task<Asset<Clip>> LoadClip(std::filesystem::path file);
int RenewClips();  // decodes anew those whose files have changed; returns their number

void AddSoundLoader(Library&);  // lets data files name short sounds, which are decoded at once

}  // namespace engine
