// A lock for asynchronous work: those who ask for it get it one at a time, in the order in which they asked.
// Who holds it must not wait for it again.
#pragma once
#include "engine/async/task.h"

namespace Halix::Util {

class SequentialExecutor {
    struct State;

public:
    // The right to run. The next in line gets it when this one is disposed or destroyed.
    class ExecutionLock {
    public:
        ExecutionLock(ExecutionLock&&) = default;
        ~ExecutionLock() { Dispose(); }
        void Dispose();

    private:
        friend State;
        explicit ExecutionLock(std::shared_ptr<State> host) : host_(std::move(host)) {}
        std::shared_ptr<State> host_;  // none once it was disposed
    };

    SequentialExecutor();
    SequentialExecutor(const SequentialExecutor&) = delete;
    ~SequentialExecutor() { Dispose(); }

    engine::Task<ExecutionLock> Acquire();

    // Calls the action with the arguments once it is its turn. When it answers a task, the lock is held until that
    // has ended. The result or error comes after the lock is free again.
    template <class F, class... Args>
    auto Execute(F action, Args... args) {
        using Answer = std::invoke_result_t<F&, Args...>;
        return Run<Answer>(engine::Program(), Acquire(), std::move(action), std::move(args)...);
    }

    // Whoever waits, now or later, is cancelled. What runs goes on undisturbed.
    void Dispose();

private:
    template <class T>
    struct ResultOf {
        using Type = T;
        static constexpr bool isTask = false;
    };
    template <class T>
    struct ResultOf<engine::Task<T>> {
        using Type = T;
        static constexpr bool isTask = true;
    };
    template <class Answer, class F, class... Args>
    static engine::Task<typename ResultOf<Answer>::Type> Run(const engine::Owner&, engine::Task<ExecutionLock> turn,
                                                             F action, Args... args) {
        ExecutionLock lock = co_await turn;
        if constexpr (ResultOf<Answer>::isTask)
            co_return co_await action(std::move(args)...);
        else
            co_return action(std::move(args)...);
    }

    std::shared_ptr<State> state_;
};

}  // namespace Halix::Util

namespace Durazi {
using Halix::Util::SequentialExecutor;
}
