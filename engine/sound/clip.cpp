#include "engine/sound/clip.h"

#include <SDL.h>
#include <sndfile.h>

#include <climits>
#include <list>
#include <set>

#include "engine/base/log.h"
#include "engine/objects/library.h"
#include "engine/objects/renewal.h"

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

// A loud song decodes to a little more than 1.
int16_t Round(float sample) {
    return int16_t(std::clamp(sample, -1.f, 1.f) * 32767);
}

// The first two channels, or the only one twice.
template <class Sample, class Convert>
void Append(std::vector<Sample>& stereo, const std::vector<float>& read, size_t frames, size_t channels, Convert to) {
    size_t at = stereo.size();
    stereo.resize(at + frames * 2);
    for (size_t i = 0; i < frames * channels; i += channels) {
        stereo[at++] = to(read[i]);
        stereo[at++] = to(read[i + (channels > 1)]);
    }
}

// Any thread.
Decoded Decode(const std::filesystem::path& path) {
    SF_INFO info{};
    std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file(sf_open(path.c_str(), SFM_READ, &info), sf_close);
    if (!file) return {{}, sf_strerror(nullptr)};

    constexpr sf_count_t block = 8192;  // frames
    const auto channels = size_t(info.channels);
    std::vector<float> read(size_t(block) * channels), otherRate;
    Decoded decoded;
    // The header's count may be wrong in a damaged file.
    decoded.samples.reserve(size_t(std::clamp<sf_count_t>(info.frames, 0, 600 * Clip::rate)) * 2);
    for (sf_count_t frames; (frames = sf_readf_float(file.get(), read.data(), block)) > 0;)
        if (info.samplerate == Clip::rate)
            Append(decoded.samples, read, size_t(frames), channels, Round);
        else
            Append(otherRate, read, size_t(frames), channels, std::identity());
    if (!otherRate.empty()) try {
            Resample(otherRate, info.samplerate);
            std::ranges::transform(otherRate, std::back_inserter(decoded.samples), Round);
        } catch (const std::exception& error) {
            return {{}, error.what()};
        }
    if (decoded.samples.empty()) return {{}, "it holds no sound"};
    return decoded;
}

std::shared_ptr<Clip> MakeClip(const std::filesystem::path& file, Decoded decoded) {
    auto clip = std::make_shared<Clip>();
    clip->name = file.stem();
    clip->samples = std::move(decoded.samples);
    return clip;
}

const RenewedInPlace<Clip> clips;

// What was decoded on the pool, for as long as somebody holds it.
struct Followed {
    std::filesystem::path file;
    std::filesystem::file_time_type time;
    std::weak_ptr<Clip> clip;
    std::vector<std::shared_ptr<void>> before;  // the mixer may still read these
};
std::list<Followed>& FollowedClips() {
    static std::list<Followed> all;
    return all;
}
std::filesystem::file_time_type WhenWritten(const std::filesystem::path& file) {
    std::error_code none;
    return std::filesystem::last_write_time(file, none);
}

Task<Asset<Clip>> Load(const Owner&, std::filesystem::path file) {
    const auto time = WhenWritten(file);
    Decoded decoded = co_await OnPool([file] { return Decode(file); });
    if (!decoded.error.empty()) LogError("Can't read the sound {0}: {1}", file.string(), decoded.error);
    auto clip = MakeClip(file, std::move(decoded));
    FollowedClips().push_back({file, time, clip, {}});
    co_return clip;
}

Task<> Renew(const Owner&, std::filesystem::path file) {
    Decoded decoded = co_await OnPool([file] { return Decode(file); });
    if (!decoded.error.empty()) co_return LogError("Can't read the sound {0}: {1}", file.string(), decoded.error);
    for (auto& followed : FollowedClips())
        if (const auto clip = followed.clip.lock(); clip && followed.file == file)
            followed.before.push_back(RenewalOf(*clip)(*clip, *MakeClip(file, decoded)));
}

}  // namespace

int RenewClips() {
    std::set<std::filesystem::path> changed;
    std::erase_if(FollowedClips(), [](auto& followed) { return followed.clip.expired(); });
    for (auto& followed : FollowedClips())
        if (const auto time = WhenWritten(followed.file); std::exchange(followed.time, time) != time)
            changed.insert(followed.file);
    for (auto& file : changed) Renew(Program(), file).Forget();
    return int(changed.size());
}

Task<Asset<Clip>> LoadClip(std::filesystem::path file) {
    return Load(Program(), std::move(file));
}

static std::shared_ptr<Object> ReadClip(const std::filesystem::path& file) {
    Decoded decoded = Decode(file);
    if (!decoded.error.empty()) throw std::runtime_error("damaged sound: " + decoded.error);
    return MakeClip(file, std::move(decoded));
}
static std::shared_ptr<Object> MakeSilence() {
    return std::make_shared<Clip>();
}
void AddSoundLoader(Library& library) {
    for (const char* ending : {".ogg", ".wav", ".flac"}) library.AddLoader(ending, {ReadClip, MakeSilence});
}

}  // namespace engine
