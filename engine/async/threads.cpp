#include "engine/async/threads.h"

#include <unistd.h>

#include <chrono>
#include <condition_variable>
#include <cstdlib>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/async/catch_up.h"
#include "engine/async/main_thread.h"
#include "engine/async/task.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"

namespace engine {
namespace {

struct Posted {
    double time;  // steady seconds
    Job job;
};
std::mutex postedLock;
std::vector<Posted> posted;

// An error ends its job only.
void Run(Job& job, const char* where) {
    try {
        job();
    } catch (...) {
        onError(where, std::current_exception());
    }
}

class Pool {
public:
    explicit Pool(unsigned size) {
        for (unsigned i = 0; i < size; ++i) threads_.emplace_back([this] { Work(); });
    }
    ~Pool() {  // at the end of the program; jobs that did not begin are dropped
        {
            std::unique_lock lock(lock_);
            closing_ = true;
            // A library may have called exit() amid everything, as the one for windows does when the desktop has
            // gone. What a job uses may have gone as well: then it never ends.
            if (!idle_.wait_for(lock, std::chrono::seconds(1), [this] { return running_ == 0; })) std::_Exit(1);
        }
        wake_.notify_all();
        for (auto& thread : threads_) thread.join();
    }
    void Add(Job job) {
        {
            std::lock_guard lock(lock_);
            jobs_.push_back(std::move(job));
        }
        wake_.notify_one();
    }
    void Await() {
        std::unique_lock lock(lock_);
        idle_.wait(lock, [this] { return running_ == 0 && jobs_.empty(); });
    }
    void EndJobs() {
        std::deque<Job> dropped;
        std::unique_lock lock(lock_);
        dropped.swap(jobs_);
        idle_.wait(lock, [this] { return running_ == 0; });
    }

private:
    void Work() {
        std::unique_lock lock(lock_);
        for (;;) {
            wake_.wait(lock, [this] { return closing_ || !jobs_.empty(); });
            if (closing_) return;
            ++running_;
            {
                Job job = std::move(jobs_.front());
                jobs_.pop_front();
                lock.unlock();
                Run(job, "work on the pool");
            }
            lock.lock();
            if (--running_ == 0) idle_.notify_all();
        }
    }

    std::mutex lock_;
    std::condition_variable wake_, idle_;
    std::deque<Job> jobs_;
    int running_ = 0;
    bool closing_ = false;
    std::vector<std::thread> threads_;
};

}  // namespace

bool IsMainThread() {
    thread_local const bool isMain = gettid() == getpid();  // true before anything else exists, too
    return isMain;
}

void RequireMainThread(std::source_location place) {
    if (IsMainThread()) [[likely]]
        return;
    LogError("{0}:{1}: another thread than the main one calls {2}", place.file_name(), place.line(),
             place.function_name());
    std::abort();  // the stack that follows says which one, and why
}

void PostToMain(Job job) {
    std::lock_guard lock(postedLock);
    posted.push_back({CurrentClock().SteadySeconds(), std::move(job)});
}

void RunPosted() {
    std::vector<Posted> due;
    {
        std::lock_guard lock(postedLock);
        const double behind = SecondsBehind(), time = CurrentClock().SteadySeconds() - behind;
        const auto later = std::ranges::find_if(posted, [&](auto& one) { return behind > 0 && one.time > time; });
        due.assign(std::move_iterator(posted.begin()), std::move_iterator(later));
        posted.erase(posted.begin(), later);
    }
    for (Posted& one : due) Run(one.job, "work posted to the main thread");
}

static Pool& ThePool() {
    static Pool pool(std::max(2u, std::thread::hardware_concurrency() - 1));
    return pool;
}
void PostToPool(Job job) {
    ThePool().Add(std::move(job));
}

void AwaitPool() {
    ThePool().Await();
}
void EndJobs() {
    ThePool().EndJobs();
    std::vector<Posted> dropped;
    std::lock_guard lock(postedLock);
    dropped.swap(posted);
}

}  // namespace engine
