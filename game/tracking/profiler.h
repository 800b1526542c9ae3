// Named stopwatches for the way of a camera frame through the program.
#pragma once
#include <atomic>
#include <optional>
#include <string>
#include <string_view>

namespace Lumora {

// Each one is started and stopped by one party at a time.
class Profile {
public:
    explicit Profile(std::string name, bool enableAveraging)
        : name(std::move(name)), enableAveraging(enableAveraging) {}
    void StartTimer();
    void StopTimer();                   // never started: a span of 0
    void UpdateMetric(double elapsed);  // milliseconds, measured elsewhere

    const std::string name;
    double timeElapsed = 0;  // milliseconds: the last span, or the running average
    bool enableAveraging;

private:
    std::optional<double> start_;
    double span_ = 0;  // seconds
};

namespace ProfilerUtil {

// Creates it at first use, on any thread. An existing one keeps its own averaging.
Profile& GetProfile(std::string_view name, bool enableAveraging = true);

// One camera frame at a time is timed from its arrival to its pose ("Camera2Pose").
enum class FrameState { Idle, Received, Processing, ProcessEnd };
extern std::atomic<FrameState> state;
bool Advance(FrameState from, FrameState to);  // false, and no change, when the state is another one

}  // namespace ProfilerUtil
}  // namespace Lumora
