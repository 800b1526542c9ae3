#include "game/tracking/inference_executor.h"

#include <future>

namespace Lumora {

bool Executor::ExecuteNonBlock(std::function<void()> action) {
    if (WillBlock()) return false;
    Execute(std::move(action)).Forget();
    return true;
}

engine::Task<> CurrentThreadExecutor::Execute(std::function<void()> action) {
    action();
    engine::TaskSource<> done;
    done.Set();
    return done.GetTask();
}

DedicatedThreadExecutor::~DedicatedThreadExecutor() {
    Dispose();
}

bool DedicatedThreadExecutor::WillBlock() {
    std::lock_guard lock(mutex_);
    return queue_.size() >= capacity_;
}

engine::Task<> DedicatedThreadExecutor::Execute(std::function<void()> action) {
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [this] { return disposed_ || queue_.size() < capacity_; });
    if (disposed_) throw std::logic_error("this executor was disposed of");
    if (!thread_.joinable()) thread_ = std::thread([this] { Run(); });
    engine::Task<> task = queue_.emplace_back(std::move(action)).source.GetTask();
    changed_.notify_all();
    return task;
}

void DedicatedThreadExecutor::ExecuteSync(const std::function<void()>& action) {
    // The promise breaks, and ends the wait, if the action is dropped.
    auto done = std::make_shared<std::promise<void>>();
    std::future<void> end = done->get_future();
    Execute([&action, done = std::move(done)] {
        try {
            action();
            done->set_value();
        } catch (...) {
            done->set_exception(std::current_exception());
        }
    }).Forget();
    try {
        end.get();
    } catch (const std::future_error&) {
        throw engine::Cancelled();
    }
}

void DedicatedThreadExecutor::Run() {
    std::unique_lock lock(mutex_);
    for (;;) {
        changed_.wait(lock, [this] { return disposed_ || !queue_.empty(); });
        if (disposed_) return;
        ActionItem item = std::move(queue_.front());
        queue_.pop_front();
        changed_.notify_all();
        lock.unlock();
        try {
            item.action();
            item.action = nullptr;
            item.source.Set();
        } catch (...) {
            item.source.Fail(std::current_exception());
        }
        lock.lock();
    }
}

void DedicatedThreadExecutor::Dispose() {
    std::deque<ActionItem> dropped;
    {
        std::lock_guard lock(mutex_);
        disposed_ = true;
        dropped.swap(queue_);
        changed_.notify_all();
    }
    dropped.clear();  // cancels their tasks
    if (thread_.joinable()) thread_.join();
}

}  // namespace Lumora
