// Time outside the frame: steady seconds, and the date. Game code asks CurrentClock(), so that tests can set it.
#pragma once
#include <cstdint>

namespace engine {

class Clock {
public:
    virtual ~Clock() = default;
    static constexpr int64_t ticksPerSecond = 10'000'000;  // a tick is 100 ns
    static constexpr int64_t ticksPerDay = 24 * 3600 * ticksPerSecond;

    virtual double SteadySeconds() const;      // never goes back; only differences mean something; any thread
    virtual int64_t UtcTicks() const;          // since 1 January of year 1
    virtual int64_t LocalOffsetTicks() const;  // local time minus UTC
    int64_t LocalTicks() const { return UtcTicks() + LocalOffsetTicks(); }
};

Clock& CurrentClock();

// Stands in for the real clock while it lives.
class ManualClock : public Clock {
public:
    ManualClock();
    ~ManualClock() override;
    ManualClock(const ManualClock&) = delete;
    double steadySeconds = 0;
    int64_t utcTicks = 0, localOffsetTicks = 0;

    double SteadySeconds() const override { return steadySeconds; }
    int64_t UtcTicks() const override { return utcTicks; }
    int64_t LocalOffsetTicks() const override { return localOffsetTicks; }

private:
    Clock* previous_;
};

}  // namespace engine
