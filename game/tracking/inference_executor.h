// Decides on which thread a piece of inference work runs, while the frames come on changing ones. Any thread.
#pragma once
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "engine/async/task.h"

namespace Lumora {

class Executor {
public:
    virtual ~Executor() = default;
    virtual bool WillBlock() = 0;                                       // whether Execute would wait now
    virtual engine::Task<> Execute(std::function<void()> action) = 0;   // the task ends when it has run
    virtual void ExecuteSync(const std::function<void()>& action) = 0;  // returns when it has run

    bool ExecuteNonBlock(std::function<void()> action);  // false, and nothing runs, if it would have to wait
};

class CurrentThreadExecutor : public Executor {
public:
    bool WillBlock() override { return false; }
    engine::Task<> Execute(std::function<void()> action) override;  // an error of the action comes out of here
    void ExecuteSync(const std::function<void()>& action) override { action(); }
};

// Runs everything in order on one thread of its own. Who comes while `boundedCapacity` actions wait has to wait too.
class DedicatedThreadExecutor : public Executor {
public:
    explicit DedicatedThreadExecutor(size_t boundedCapacity) : capacity_(boundedCapacity) {}
    ~DedicatedThreadExecutor() override;
    bool WillBlock() override;
    engine::Task<> Execute(std::function<void()> action) override;   // fails with the action's error
    void ExecuteSync(const std::function<void()>& action) override;  // throws it; not from the executor's own thread

    // Ends the thread after the running action. What still waits ends cancelled; later calls throw.
    void Dispose();

private:
    struct ActionItem {
        std::function<void()> action;
        engine::TaskSource<> source;
    };
    void Run();

    std::mutex mutex_;
    std::condition_variable changed_;
    std::deque<ActionItem> queue_;  // without the running one
    size_t capacity_;
    bool disposed_ = false;
    std::thread thread_;  // since the first action
};

}  // namespace Lumora
