// A thread that does one thing after the other, in the order in which it was told to. Before it ends, all is done.
#pragma once
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "engine/async/threads.h"

namespace Halix::Platform {

class JobThread {
public:
    JobThread() = default;
    JobThread(const JobThread&) = delete;
    ~JobThread();
    void Do(engine::Job job);  // any thread; the job may not throw

private:
    void Run();

    std::mutex mutex_;
    std::condition_variable changed_;
    std::deque<engine::Job> jobs_;
    bool isEnding_ = false;
    std::thread thread_;  // since the first job
};

}  // namespace Halix::Platform
