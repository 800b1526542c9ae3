#include "engine/program/application.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "engine/async/main_thread.h"
#include "engine/base/log.h"
#include "engine/base/storage.h"

namespace engine {

// By another copy: ask only while this one hasn't locked it.
static bool IsDataFolderLocked() {
    const int lock = ::open((DataFolder() / "lock").c_str(), O_RDWR | O_CLOEXEC);
    if (lock < 0) return false;
    const bool isHeld = ::flock(lock, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    ::close(lock);
    return isHeld;
}

void Application::AwaitOldCopy() const {
    using namespace std::chrono;
    const auto end = steady_clock::now() + seconds(3);
    while (IsDataFolderLocked() && steady_clock::now() < end) std::this_thread::sleep_for(milliseconds(20));
}
void Application::KeepLogFile() {
    if (CanKeepData()) KeepLog(DataFolder() / "logs" / "calyra.log");
    LogCrashes();
}
bool Application::IsSecondCopy() const {
    return !CanKeepData() && IsDataFolderLocked();
}

void Application::Start(const std::vector<StartStep>& steps) {
    quitting_ = hasEnded_ = false;
    for (auto& step : steps) {
        try {
            step.run();
        } catch (...) {
            onError("start-up step '" + step.name + "'", std::current_exception());
        }
    }
}

void Application::SetPaused(bool now) {
    if (std::exchange(paused_, now) != now) (now ? paused : resumed).Raise();
}
void Application::SetFocused(bool now) {
    if (std::exchange(focused_, now) != now) (now ? focusGained : focusLost).Raise();
}

void Application::End() {
    quitting_ = true;
    if (std::exchange(hasEnded_, true)) return;
    quitting.Raise();
    Prefs().Save();
}

Application& App() {
    RequireMainThread();
    static auto* app = new Application;  // never destroyed: objects that die at exit may still listen
    return *app;
}

}  // namespace engine
