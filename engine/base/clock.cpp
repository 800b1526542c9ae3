#include "engine/base/clock.h"

#include <atomic>
#include <chrono>
#include <ctime>

namespace engine {

double Clock::SteadySeconds() const {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}
int64_t Clock::UtcTicks() const {
    constexpr int64_t epoch = 621'355'968'000'000'000;  // 1 January 1970
    auto since = std::chrono::system_clock::now().time_since_epoch();
    return epoch +
           std::chrono::duration_cast<std::chrono::duration<int64_t, std::ratio<1, ticksPerSecond>>>(since).count();
}
int64_t Clock::LocalOffsetTicks() const {
    std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    return int64_t(local.tm_gmtoff) * ticksPerSecond;
}

static Clock real;
static std::atomic<Clock*> current = &real;
Clock& CurrentClock() {
    return *current;
}
ManualClock::ManualClock() : previous_(current.exchange(this)) {}
ManualClock::~ManualClock() {
    current = previous_;
}

}  // namespace engine
