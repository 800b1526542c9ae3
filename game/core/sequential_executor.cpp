#include "game/core/sequential_executor.h"

#include <deque>

namespace Halix::Util {

struct SequentialExecutor::State : std::enable_shared_from_this<State> {
    std::deque<engine::TaskSource<ExecutionLock>> waiting;
    bool held = false, granting = false, canceled = false;

    // A loop and no recursion: a holder that is done at once comes back here while it is being granted the lock.
    void Grant() {
        if (granting) return;
        granting = true;
        while (!held && !waiting.empty()) {
            auto next = std::move(waiting.front());
            waiting.pop_front();
            held = true;
            next.Set(ExecutionLock(shared_from_this()));
        }
        granting = false;
    }
};

SequentialExecutor::SequentialExecutor() : state_(std::make_shared<State>()) {}

engine::Task<SequentialExecutor::ExecutionLock> SequentialExecutor::Acquire() {
    engine::TaskSource<ExecutionLock> source;
    auto task = source.GetTask();
    if (state_->canceled) {
        source.Cancel();
    } else {
        state_->waiting.push_back(std::move(source));
        state_->Grant();
    }
    return task;
}

void SequentialExecutor::Dispose() {
    state_->canceled = true;
    for (auto& waiter : std::exchange(state_->waiting, {})) waiter.Cancel();
}

void SequentialExecutor::ExecutionLock::Dispose() {
    if (auto host = std::exchange(host_, nullptr)) {
        host->held = false;
        host->Grant();
    }
}

}  // namespace Halix::Util
