#include "tools/fairness/heard.h"

#include <opencv2/core.hpp>

#include "engine/program/content.h"

using namespace engine;

namespace {

constexpr int size = 2048;                      // frames: 43 ms
constexpr size_t bandCount = 17, upTo2kHz = 9;  // third-octaves from 315 Hz on

// The power of each band in a short moment.
std::vector<float> BandsOf(const Clip& clip, int64_t from) {
    cv::Mat1f wave(1, size, 0.f);
    for (int i = 0; i < size; ++i)
        if (const int64_t frame = from + i; frame >= 0 && frame < clip.Frames())
            wave(i) = float(clip.samples[size_t(2 * frame)] + clip.samples[size_t(2 * frame + 1)]) *
                      (1 - std::cos(2 * std::numbers::pi_v<float> * float(i) / size));
    cv::Mat2f frequencies;
    cv::dft(wave, frequencies, cv::DFT_COMPLEX_OUTPUT);
    std::vector<float> bands(bandCount);
    for (int i = 1; i < size / 2; ++i) {
        const float band = 3 * std::log2(float(i) * Clip::rate / size / 315) + 0.5f;
        if (band >= 0 && band < float(bands.size()))
            bands[size_t(band)] += float(cv::norm(frequencies(i), cv::NORM_L2SQR));
    }
    return bands;
}

// In its first tenth of a second: is it louder than the song in one of the lowest `bands`?
bool ComesThrough(const Clip& sound, float gain, const Clip& song, int64_t at, size_t bands) {
    constexpr int64_t soon = Clip::rate / 10;
    for (int64_t from = -size / 4; from < soon; from += size / 2) {
        const auto own = BandsOf(sound, from), others = BandsOf(song, at + from);
        for (size_t i = 0; i < bands; ++i)
            if (own[i] * gain * gain > others[i]) return true;
    }
    return false;
}

}  // namespace

Heard Listen(const Clip& song) {
    const auto& journal = Sounds().Journal();
    const auto start = std::ranges::find(journal.rbegin(), journal.rend(), "gameplay_music", &PlayedSound::group);
    const float louder =
        std::pow(10.f, (Sounds().Parameter("GameplaySfxVolume") - Sounds().Parameter("GameplayMusicVolume")) / 20);
    struct {
        float all = 0, heard = 0;
        float Share() const { return all > 0 ? 100 * heard / all : 0; }
    } notes, misses;
    for (auto sound = start.base(); sound != journal.end(); ++sound) {
        const bool isMiss = sound->clip == "verdictMiss";
        if (sound->group != "gameplay_effects" || (!isMiss && sound->clip.starts_with("verdict"))) continue;
        const auto clip = Content().Load<Clip>("sounds/notes/" + sound->clip);
        const auto at = std::llround((sound->time - start->time) * Clip::rate);
        auto& kind = isMiss ? misses : notes;
        ++kind.all;
        kind.heard += ComesThrough(*clip, louder * sound->volume, song, at, isMiss ? upTo2kHz : bandCount);
    }
    return {notes.Share(), misses.Share()};
}
