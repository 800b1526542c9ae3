#include "game/tracking/profiler.h"

#include <map>
#include <mutex>

#include "engine/base/clock.h"

namespace Lumora {

void Profile::StartTimer() {
    start_ = engine::CurrentClock().SteadySeconds();
}
void Profile::StopTimer() {
    if (start_) span_ = engine::CurrentClock().SteadySeconds() - *start_;
    start_.reset();
    UpdateMetric(span_ * 1000);
}
void Profile::UpdateMetric(double elapsed) {
    timeElapsed = enableAveraging ? 0.05 * elapsed + 0.95 * timeElapsed : elapsed;
}

Profile& ProfilerUtil::GetProfile(std::string_view name, bool enableAveraging) {
    static std::mutex mutex;
    static std::map<std::string, Profile, std::less<>> profiles;
    std::lock_guard lock(mutex);
    auto found = profiles.find(name);
    if (found == profiles.end())
        found = profiles.try_emplace(std::string(name), std::string(name), enableAveraging).first;
    return found->second;
}

std::atomic<ProfilerUtil::FrameState> ProfilerUtil::state = FrameState::Idle;
bool ProfilerUtil::Advance(FrameState from, FrameState to) {
    return state.compare_exchange_strong(from, to);
}

}  // namespace Lumora
