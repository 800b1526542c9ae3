// Where the sound device is: a straight line from steady time to frames, bent a little by every callback.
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

    // How far the line was off when each of the latest blocks began, in seconds. For figures and the overlay.
    static constexpr uint32_t errorCount = 8192;
    uint32_t Blocks() const { return blocks_.load(std::memory_order_acquire); }
    float Error(uint32_t block) const { return errors_[block % errorCount].load(std::memory_order_relaxed); }

private:
    void Publish();

    // These belong to the device's thread.
    SoundLine line_;
    int64_t next_ = 0;  // the frame with which the next block begins
    bool justStarted_ = true;
    int strayCount_ = 0;  // blocks in a row that were far off to the same side
    double stray_ = 0;    // the smallest of their errors

    // The published line: one writer; readers repeat when they were overtaken.
    std::atomic<uint32_t> version_{0};
    std::atomic<double> time_{0}, frame_{0}, secondsPerFrame_{1};

    std::atomic<uint32_t> blocks_{0};
    std::array<std::atomic<float>, errorCount> errors_{};
};

}  // namespace engine
