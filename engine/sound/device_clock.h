// Where the sound device is: a straight line from steady time to frames, bent a little by the device's callbacks.
// The song's position, and with it every judgement of the game, is read from this line.
#pragma once
#include <array>
#include <atomic>
#include <cstdint>

namespace engine {

struct SoundLine {
    double time = 0;  // steady seconds at which `frame` begins
    double frame = 0;
    double secondsPerFrame = 1;

    double FrameAt(double t) const { return frame + (t - time) / secondsPerFrame; }
    double TimeAt(double f) const { return time + (f - frame) * secondsPerFrame; }
};

class DeviceClock {
public:
    // Main thread, while no device is running: the timeline goes on from this frame.
    void Start(double now, double frame, int framesPerSecond);

    // The device's thread, as it asks for a block: the timeline frame with which the block begins.
    int64_t BeginBlock(double now, int frames);

    SoundLine Line() const;  // any thread

    // How late the device asked for each of the latest blocks, by this line and in seconds. For the overlay.
    static constexpr uint32_t keptBlocks = 1024;
    uint32_t Blocks() const { return blocks_.load(std::memory_order_acquire); }
    float Lateness(uint32_t block) const { return lateness_[block % keptBlocks].load(std::memory_order_relaxed); }

private:
    void LeaveOut(double seconds);
    void EndGroup(int frames);
    void Publish();

    // These belong to the device's thread.
    SoundLine line_;
    int64_t next_ = 0;  // the frame with which the next block begins
    enum class State {
        Waiting,    // for the first block
        Beginning,  // until the first group has ended
        Joining,    // sound was lost: no block was on time yet
        Playing
    } state_ = State::Waiting;
    int groupCount_ = 0;   // blocks of the current group
    double earliest_ = 0;  // how late the earliest of them was

    // The published line: one writer; readers repeat when they were overtaken.
    std::atomic<uint32_t> version_{0};
    std::atomic<double> time_{0}, frame_{0}, secondsPerFrame_{1};

    std::atomic<uint32_t> blocks_{0};
    std::array<std::atomic<float>, keptBlocks> lateness_{};
};

}  // namespace engine
