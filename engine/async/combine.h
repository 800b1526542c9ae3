// Waiting for several things at once.
#pragma once
#include <array>
#include <memory>
#include <tuple>
#include <utility>
#include <vector>

#include "engine/async/task.h"

namespace engine {

// Waits until one of these is ready and gives its number, or the error of the first one's test. Nothing else happens to
// them: take a task's result by awaiting it afterwards; those that were not first go on undisturbed.
template <class... Waits>
class FirstOf {
public:
    explicit FirstOf(Waits... waits) : waits_(std::move(waits)...) {}

    bool Ready() {
        std::size_t i = 0;
        return std::apply([&](auto&... wait) { return ((wait.Ready() ? (first_ = i, true) : (++i, false)) || ...); },
                          waits_);
    }
    void Wait(Waiter& waiter) {
        std::size_t i = 0;
        std::apply([&](auto&... wait) { ((places_[i].coroutine = waiter.coroutine, wait.Wait(places_[i]), ++i), ...); },
                   waits_);
    }
    std::size_t Result() {
        for (std::size_t i = 0; i < places_.size(); ++i) {
            if (places_[i].resumed) first_ = i;
            places_[i].Unlink();
        }
        std::size_t i = 0;
        std::apply([&](auto&... wait) { ((i++ == first_ ? ThrowErrorOfTest(wait) : void()), ...); }, waits_);
        return first_;
    }
    template <std::size_t i>
    auto& Get() {
        return std::get<i>(waits_);
    }

private:
    template <class Wait>
    static void ThrowErrorOfTest(const Wait& wait) {
        if constexpr (std::is_base_of_v<Condition, Wait>) wait.Result();
    }

    std::tuple<Waits...> waits_;
    std::array<Waiter, sizeof...(Waits)> places_;
    std::size_t first_ = 0;
};

// The wait, or the error Cancelled as soon as the token is cancelled. What was waited for goes on.
template <class What>
class Cancellable {
public:
    Cancellable(What what, CancelToken token) : both_(std::move(token), std::move(what)) {}
    bool Ready() { return both_.Ready(); }
    void Wait(Waiter& waiter) { both_.Wait(waiter); }
    decltype(auto) Result() {
        both_.Result();
        if (both_.template Get<0>().IsDone()) throw Cancelled();
        return std::move(both_.template Get<1>()).Result();
    }

private:
    FirstOf<CancelToken, What> both_;
};

// Ends when all have ended, or at once with the first error. The results stay in the tasks.
class AllOf {
public:
    explicit AllOf(std::size_t count) : left_(count) {}
    Task<> GetTask() const { return done_.GetTask(); }
    void Finish() { done_.Set(); }
    template <class T>
    static Task<> Watch(const Owner&, std::shared_ptr<AllOf> all, Task<T> task) {
        try {
            (void)co_await task;
            if (--all->left_ == 0) all->done_.Set();
        } catch (...) {
            all->done_.Fail(std::current_exception());
        }
    }

private:
    std::size_t left_;
    TaskSource<> done_;
};

template <class... T>
Task<> WhenAll(Task<T>... tasks) {
    auto all = std::make_shared<AllOf>(sizeof...(tasks));
    (AllOf::Watch(Program(), all, std::move(tasks)).Forget(), ...);
    return all->GetTask();
}
template <class T>
Task<> WhenAll(std::vector<Task<T>> tasks) {
    auto all = std::make_shared<AllOf>(tasks.size());
    for (auto& task : tasks) AllOf::Watch(Program(), all, task).Forget();
    if (tasks.empty()) all->Finish();
    return all->GetTask();
}

}  // namespace engine
