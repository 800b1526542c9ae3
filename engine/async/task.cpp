#include "engine/async/task.h"

#include <cxxabi.h>

#include <typeinfo>

#include "engine/async/threads.h"
#include "engine/base/log.h"

namespace engine {

void (*onError)(const std::string&, std::exception_ptr) = [](const std::string& where, std::exception_ptr error) {
    std::string prefix = where.empty() ? "" : where + ": ";
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& e) {
        WriteLog(LogLevel::Error, prefix + e.what());
    } catch (...) {
        WriteLog(LogLevel::Error, prefix + "unknown error");
    }
};

namespace detail {

TaskState::~TaskState() {
    if (outcome == Outcome::Failed && !observed) onError(where, error);
}

void TaskState::ThrowUnlessDone() {
    if (outcome == Outcome::Done) return;
    observed = true;
    if (outcome == Outcome::Cancelled) throw Cancelled();
    std::rethrow_exception(error);
}

bool TaskSourceBase::Cancel() {
    if (!state_ || state_->stored != Outcome::Pending) return false;
    state_->stored = Outcome::Cancelled;
    return Complete();
}

bool TaskSourceBase::StoreError(std::exception_ptr error, std::string where) {
    if (!state_ || state_->stored != Outcome::Pending) return false;
    if (*error.__cxa_exception_type() == typeid(Cancelled)) {
        state_->stored = Outcome::Cancelled;
    } else {
        state_->stored = Outcome::Failed;
        state_->error = std::move(error);
        state_->where = std::move(where);
    }
    return true;
}

// Uses up one handle.
static void Finish(TaskState* state) {
    state->outcome = state->stored;
    WaitList waiters;
    waiters.TakeFrom(state->waiters);
    state->Release();
    waiters.ResumeAll();
}

bool TaskSourceBase::Complete() {
    if (IsMainThread()) {
        ++state_->handles;
        Finish(state_);
    } else {
        CompleteAndForget();
    }
    return true;
}

void TaskSourceBase::CompleteAndForget() {
    TaskState* state = std::exchange(state_, nullptr);
    if (IsMainThread()) {
        Finish(state);
        return;
    }
    // The frame loop may end before it gets there: then the job only lets go of the task.
    auto release = [](TaskState* unfinished) { unfinished->Release(); };
    std::unique_ptr<TaskState, decltype(release)> kept(state);
    PostToMain([kept = std::move(kept)]() mutable { Finish(kept.release()); });
}

void TaskSourceBase::Abandon() {
    TaskState* state = std::exchange(state_, nullptr);
    if (state->stored == Outcome::Pending) {
        state->outcome = state->stored = Outcome::Cancelled;
        // Not from inside a destructor: whoever waits resumes in the next update.
        if (!IsMainThread() || !state->waiters.IsEmpty()) return PostToMain([state] { Finish(state); });
    }
    state->Release();
}

}  // namespace detail

CancelToken EndOf(const Owner& owner) {
    struct End final : Owned {
        CancelSource source;
        void OwnerEnded() override { delete this; }
    };
    auto* end = new End;
    owner.Own(*end);
    return end->source.GetTask();
}
}  // namespace engine
