#include "engine/sound/clip.h"

#include <SDL.h>
#include <sndfile.h>

#include <climits>

#include "engine/base/log.h"

namespace engine {

namespace {

struct Decoded {
    std::vector<int16_t> samples;
    std::string error;  // empty: all is well
};

// Stereo at some rate -> at Clip::rate. All at once: SDL's stream would lose 12 ms.
void Resample(std::vector<float>& stereo, int from) {
    SDL_AudioCVT converter{};
    if (SDL_BuildAudioCVT(&converter, AUDIO_F32SYS, 2, from, AUDIO_F32SYS, 2, Clip::rate) < 0)
        throw std::runtime_error(SDL_GetError());
    const size_t bytes = stereo.size() * sizeof(float);
    if (bytes > size_t(INT_MAX / converter.len_mult)) throw std::runtime_error("it is too long");
    stereo.resize(stereo.size() * size_t(converter.len_mult));
    converter.buf = reinterpret_cast<uint8_t*>(stereo.data());
    converter.len = int(bytes);
    if (SDL_ConvertAudio(&converter) < 0) throw std::runtime_error(SDL_GetError());
    stereo.resize(size_t(converter.len_cvt) / sizeof(float));
}

// Any thread.
Decoded Decode(const std::filesystem::path& path) {
    SF_INFO info{};
    std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file(sf_open(path.c_str(), SFM_READ, &info), sf_close);
    if (!file) return {{}, sf_strerror(nullptr)};

    constexpr sf_count_t block = 8192;  // frames; the header's count may be wrong in a damaged file
    const auto channels = size_t(info.channels);
    std::vector<float> read(size_t(block) * channels), stereo;
    for (sf_count_t frames; (frames = sf_readf_float(file.get(), read.data(), block)) > 0;)
        for (size_t i = 0; i < size_t(frames) * channels; i += channels) {
            stereo.push_back(read[i]);
            stereo.push_back(read[i + (channels > 1)]);
        }
    if (stereo.empty()) return {{}, "it holds no sound"};
    try {
        if (info.samplerate != Clip::rate) Resample(stereo, info.samplerate);
    } catch (const std::exception& error) {
        return {{}, error.what()};
    }
    Decoded decoded;
    decoded.samples.reserve(stereo.size());
    for (float sample : stereo)  // a loud song decodes to a little more than 1
        decoded.samples.push_back(int16_t(std::clamp(sample, -1.f, 1.f) * 32767));
    return decoded;
}

std::shared_ptr<Clip> MakeClip(const std::filesystem::path& file, Decoded decoded) {
    if (!decoded.error.empty()) LogError("Can't read the sound {0}: {1}", file.string(), decoded.error);
    auto clip = std::make_shared<Clip>();
    clip->name = file.stem();
    clip->samples = std::move(decoded.samples);
    return clip;
}

Task<Asset<Clip>> Load(const Owner&, std::filesystem::path file) {
    co_return MakeClip(file, co_await OnPool([file] { return Decode(file); }));
}

}  // namespace

Task<Asset<Clip>> LoadClip(std::filesystem::path file) {
    return Load(Program(), std::move(file));
}

std::shared_ptr<Object> ReadClip(const std::filesystem::path& file) {
    return MakeClip(file, Decode(file));
}

}  // namespace engine
