#include "engine/sound/device_clock.h"

#include <algorithm>
#include <cmath>

namespace engine {

void DeviceClock::Start(double now, double frame, int framesPerSecond) {
    line_ = {now, frame, 1.0 / framesPerSecond};
    next_ = std::llround(frame);
    state_ = State::Waiting;
    Publish();
}

int64_t DeviceClock::BeginBlock(double now, int frames) {
    constexpr double rejoinAfter = 0.1;  // seconds
    // A busy machine keeps the device's thread waiting, but no device asks too early: so of several blocks the earliest
    // tells where the device is. Counting blocks rather than seconds makes one setting fit every buffer size.
    constexpr int groupSize = 8;

    double late = now - line_.TimeAt(double(next_));
    lateness_[blocks_ % keptBlocks].store(float(late), std::memory_order_relaxed);
    blocks_.fetch_add(1, std::memory_order_release);
    if (state_ == State::Waiting || late > rejoinAfter) {
        LeaveOut(late);
        state_ = state_ <= State::Beginning ? State::Beginning : State::Joining;
        groupCount_ = 0;
        late = 0;
    }
    earliest_ = groupCount_ == 0 ? late : std::min(earliest_, late);
    if (++groupCount_ == groupSize) {
        groupCount_ = 0;
        EndGroup(groupSize * frames);
    }
    next_ += frames;
    return next_ - frames;
}

// Sound was lost. It is left out: time goes on.
void DeviceClock::LeaveOut(double seconds) {
    next_ += std::llround(seconds / line_.secondsPerFrame);
}

void DeviceClock::EndGroup(int frames) {
    // Devices keep their rate well, so the line turns slowly: what a busy machine does must not turn it.
    constexpr double moveBy = 0.15, turnBy = 0.001;  // parts of an error

    const double length = frames * line_.secondsPerFrame;
    if (state_ == State::Beginning) {  // the line moves and not the sound: no jump is heard
        state_ = State::Playing;
        line_.time += earliest_;
        Publish();
    } else if (std::fabs(earliest_) > std::max(0.005, length / 32) || (state_ == State::Joining && earliest_ < 0)) {
        state_ = State::Joining;
        LeaveOut(earliest_);
    } else if (state_ == State::Joining) {
        state_ = State::Playing;
    } else {
        line_ = {line_.TimeAt(double(next_)) + moveBy * earliest_, double(next_),
                 line_.secondsPerFrame * (1 + turnBy * earliest_ / length)};
        Publish();
    }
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
