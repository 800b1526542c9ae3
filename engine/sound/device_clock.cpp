#include "engine/sound/device_clock.h"

#include <algorithm>
#include <cmath>

namespace engine {

void DeviceClock::Start(double now, double frame, int framesPerSecond) {
    line_ = {now, frame, 1.0 / framesPerSecond};
    next_ = std::llround(frame);
    justStarted_ = true;
    strayCount_ = 0;
    Publish();
}

int64_t DeviceClock::BeginBlock(double now, int frames) {
    constexpr double rejoinAfter = 0.1;  // seconds
    constexpr int patience = 8;          // blocks
    // A line fitted through about the last k blocks moves by 2(2k-1)/(k(k+1)) of an error and turns by 6/(k(k+1)).
    // Counting blocks rather than seconds makes one setting fit every buffer size.
    constexpr double k = 48, moveBy = 2 * (2 * k - 1) / (k * (k + 1)), turnBy = 6 / (k * (k + 1));

    const double block = frames * line_.secondsPerFrame;
    const double late = now - line_.TimeAt(double(next_));
    const bool stray = std::fabs(late) > std::max(0.005, block / 4) && (strayCount_ == 0 || (late > 0) == (stray_ > 0));
    stray_ = stray && strayCount_ > 0 && std::fabs(stray_) < std::fabs(late) ? stray_ : late;
    strayCount_ = stray ? strayCount_ + 1 : 0;

    if (justStarted_ || late > rejoinAfter || strayCount_ >= patience) {
        // Sound was lost. It is left out: time goes on.
        const double lost = justStarted_ || late > rejoinAfter ? late : stray_;
        next_ += std::llround(lost / line_.secondsPerFrame);
        justStarted_ = false;
        strayCount_ = 0;
    } else if (strayCount_ < 2) {  // from the second one on wait and see, and learn nothing
        const double error = std::clamp(late, -block, block);
        line_ = {now - late + moveBy * error, double(next_), line_.secondsPerFrame + turnBy * error / frames};
    }
    errors_[blocks_ % errorCount].store(float(late), std::memory_order_relaxed);
    blocks_.fetch_add(1, std::memory_order_release);
    Publish();
    next_ += frames;
    return next_ - frames;
}

void DeviceClock::Publish() {
    const uint32_t version = version_.load(std::memory_order_relaxed);
    version_.store(version + 1, std::memory_order_relaxed);
    // Release stores instead of a fence: the thread sanitizer does not understand fences.
    time_.store(line_.time, std::memory_order_release);
    frame_.store(line_.frame, std::memory_order_release);
    secondsPerFrame_.store(line_.secondsPerFrame, std::memory_order_release);
    version_.store(version + 2, std::memory_order_release);
}

SoundLine DeviceClock::Line() const {
    for (;;) {
        const uint32_t version = version_.load(std::memory_order_acquire);
        const SoundLine line{time_.load(std::memory_order_acquire), frame_.load(std::memory_order_acquire),
                             secondsPerFrame_.load(std::memory_order_acquire)};
        if (version % 2 == 0 && version_.load(std::memory_order_relaxed) == version) return line;
    }
}

}  // namespace engine
