// Adds up the playing voices. A plain class: the sound device calls it, or the frame loop when there is none.
#pragma once
#include <array>
#include <atomic>
#include <cstdint>

namespace engine {

// One clip that sounds, or will. The timeline of all sound counts frames of Clip::rate.
struct Voice {
    static constexpr int64_t atOnce = INT64_MIN;  // as `start`: with the next block

    const int16_t* samples = nullptr;  // null: free
    int64_t frames = 0;
    int64_t start = 0;    // timeline frame at which the clip's first frame sounds, or would have
    int64_t from = 0;     // nothing before this frame of the clip is heard
    uint32_t serial = 0;  // tells the voices of one slot apart
    uint8_t group = 0;
    bool loop = false;
    float volume = 1;

    // These are the mixer's own.
    bool sounding = false, ending = false;
    float gain = 0, step = 0;
};

class Mixer {
public:
    static constexpr int voiceCount = 96, groupCount = 32;

    struct Order {
        enum Kind : uint8_t { Play, Change, Stop } kind;  // Change takes over group, loop and volume
        uint8_t slot;
        Voice voice;
    };

    Mixer();

    // Main thread.
    bool Send(const Order&);  // false: too many wait already, try again later
    void SetGroupGain(int group, float gain) { groupGains_[size_t(group)].store(gain, std::memory_order_relaxed); }
    bool HasEnded(int slot, uint32_t serial) const {  // then nobody reads the clip any more
        return ended_[size_t(slot)].load(std::memory_order_acquire) == serial;
    }

    // The device's thread, or the main one while there is no device. Neither locks nor allocates.
    void Render(float* stereo, int frames, int64_t timelineFrame);

private:
    void Take(const Order&, int64_t now);
    bool Add(Voice&, float* stereo, int frames, int64_t now);  // false: it has ended

    std::array<Order, 256> orders_;
    std::atomic<size_t> sent_{0}, taken_{0};
    std::array<std::atomic<float>, groupCount> groupGains_;
    std::array<std::atomic<uint32_t>, voiceCount> ended_{};  // serial of the last voice that ended in each slot
    std::array<Voice, voiceCount> voices_;
};

}  // namespace engine
