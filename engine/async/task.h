// Task<T>: a running operation and its result. TaskSource<T>: the end that completes it.
#pragma once
#include <atomic>
#include <optional>
#include <string_view>
#include <type_traits>

#include "engine/async/coroutine.h"

namespace engine {

enum class Outcome : unsigned char { Pending, Done, Failed, Cancelled };

// Receives the errors of tasks that nobody awaited, of event handlers and of components' hooks; writes them to the log.
extern void (*onError)(const std::string& where, std::exception_ptr);

namespace detail {

struct TaskState {
    WaitList waiters;
    std::exception_ptr error;
    std::string where;  // whose coroutine failed
    std::atomic<int> handles = 1;
    std::atomic<Outcome> outcome = Outcome::Pending;
    Outcome stored = Outcome::Pending;  // becomes the outcome when the task is completed
    bool observed = false;

    virtual ~TaskState();
    void Release() {
        if (--handles == 0) delete this;
    }
    void ThrowUnlessDone();
};

template <class T>
struct TaskStateOf final : TaskState {
    std::optional<T> value;
};
template <>
struct TaskStateOf<void> final : TaskState {};

class TaskSourceBase {
public:
    // The first completion wins; the others return false and do nothing.
    bool Fail(std::exception_ptr error) { return StoreError(std::move(error)) && Complete(); }
    bool Cancel();

    // A coroutine stores its result first and completes when its frame is gone.
    bool StoreError(std::exception_ptr error, std::string where = {});  // Cancelled becomes the cancelled outcome
    bool Complete();           // resumes the waiters: inline on the main thread, else posted
    void CompleteAndForget();  // the same, and lets go of the task: the waiter may take its value

protected:
    explicit TaskSourceBase(TaskState* state) : state_(state) {}
    TaskSourceBase(TaskSourceBase&& other) noexcept : state_(std::exchange(other.state_, nullptr)) {}
    ~TaskSourceBase() {
        if (state_) Abandon();
    }
    void Abandon();  // no answer will come: cancelled

    TaskState* state_;
};

}  // namespace detail

// The handle may be copied, dropped and asked for its status on any thread; awaited only on the main one.
template <class T = void>
class [[nodiscard]] Task {
    using State = detail::TaskStateOf<T>;

public:
    explicit Task(State* state) : state_(state) { ++state->handles; }
    Task(const Task& other) : Task(other.state_) {}
    Task(Task&& other) noexcept : state_(std::exchange(other.state_, nullptr)) {}
    Task& operator=(Task other) noexcept {
        std::swap(state_, other.state_);
        return *this;
    }
    ~Task() {
        if (state_) state_->Release();
    }

    Outcome Status() const { return state_->outcome; }
    bool IsDone() const { return state_->outcome != Outcome::Pending; }
    void Forget() const {}  // "nobody waits for this": an error goes to onError

    bool Ready() const { return IsDone(); }
    void Wait(Waiter& waiter) const { state_->waiters.Add(waiter); }
    // May be asked again, unless the value can't be copied.
    T Result() const& {
        state_->ThrowUnlessDone();
        if constexpr (std::is_copy_constructible_v<T>)
            return *state_->value;
        else if constexpr (!std::is_void_v<T>)
            return std::move(*state_->value);
    }
    // The last handle, when it is awaited or given away, takes the value with it.
    T Result() && {
        if constexpr (!std::is_void_v<T>)
            if (state_->ThrowUnlessDone(), state_->handles == 1) return std::move(*state_->value);
        return std::as_const(*this).Result();
    }

private:
    State* state_;
};

// May be moved to any thread and completed there; the waiters still resume on the main thread.
template <class T = void>
class TaskSource : public detail::TaskSourceBase {
    using State = detail::TaskStateOf<T>;

public:
    TaskSource() : TaskSourceBase(new State) {}
    TaskSource(TaskSource&&) = default;
    TaskSource& operator=(TaskSource other) noexcept {
        std::swap(state_, other.state_);
        return *this;
    }
    Task<T> GetTask() const { return Task<T>(static_cast<State*>(state_)); }

    template <class... V>
    bool Set(V&&... value) {
        return Store(std::forward<V>(value)...) && Complete();
    }
    template <class... V>
    bool Store(V&&... value) {
        if (!state_ || state_->stored != Outcome::Pending) return false;
        if constexpr (!std::is_void_v<T>) static_cast<State*>(state_)->value.emplace(std::forward<V>(value)...);
        state_->stored = Outcome::Done;
        return true;
    }
};

// A cancellation token is a task that ends when the work should stop.
using CancelSource = TaskSource<>;
using CancelToken = Task<>;
CancelToken EndOf(const Owner& owner);  // ends with the owner

namespace detail {

template <class Object>
concept IsOwner = requires(Object& object) { static_cast<const Owner&>(object); };

// A coroutine outlives the call that starts it, so everything it is given must be its own. Only the
// object whose member it is (or its first parameter) may be a reference, and that must be an Owner.
template <class...>
struct ObjectOf {
    using Type = void;
};
template <class First, class... Rest>
struct ObjectOf<First, Rest...> {
    static_assert(!(std::is_reference_v<Rest> || ...), "parameters of a coroutine must be values");
    static_assert(!(std::is_same_v<Rest, std::string_view> || ...), "pass a std::string to a coroutine");
    using Object = std::remove_cvref_t<First>;
    using Type =
        std::conditional_t<!std::is_reference_v<First>, void, std::conditional_t<IsOwner<Object>, Owner, Object>>;
};

template <class T, class Object>
class TaskPromiseBase : public Coroutine {
public:
    // Built from the coroutine's parameters. (g++ 12 deduces a strange type for the object of a member
    // function: a plain "const Owner&" parameter would silently not match.)
    TaskPromiseBase() { Program().Own(*this); }
    template <class First, class... Rest>
    TaskPromiseBase(First&& first, const Rest&...) {
        if constexpr (std::is_same_v<Object, Owner>)
            (owner_ = &static_cast<const Owner&>(first))->Own(*this);
        else
            Program().Own(*this);
    }
    std::suspend_never initial_suspend() const noexcept { return {}; }
    auto final_suspend() noexcept {
        struct Finish {
            TaskPromiseBase* promise;
            bool await_ready() const noexcept { return false; }
            void await_suspend(std::coroutine_handle<> frame) const noexcept {
                TaskSource<T> source = std::move(promise->source_);
                frame.destroy();  // locals and parameters are gone before anybody learns of the result
                source.CompleteAndForget();
            }
            void await_resume() const noexcept {}
        };
        return Finish{this};
    }
    void unhandled_exception() {
        bool hasOwner = owner_ && !this->WasDropped();
        source_.StoreError(std::current_exception(), hasOwner ? owner_->Describe() : "");
    }

protected:
    template <class Promise>
    Task<T> Begin(Promise& promise) {
        // Checked here and not earlier because g++ completes a lambda's type after its body.
        static_assert(std::is_same_v<Object, Owner>,
                      "a coroutine belongs to an object: a member of an engine::Owner, or a function that takes const "
                      "Owner& first (Program() owns what outlives them)");
        SetPromise(promise);
        return source_.GetTask();
    }
    TaskSource<T> source_;

private:
    const Owner* owner_ = nullptr;
};

template <class T, class Object>
class TaskPromise final : public TaskPromiseBase<T, Object> {
public:
    using TaskPromiseBase<T, Object>::TaskPromiseBase;
    Task<T> get_return_object() { return this->Begin(*this); }
    template <class V = T>
    void return_value(V&& value) {
        this->source_.Store(std::forward<V>(value));
    }
};

template <class Object>
class TaskPromise<void, Object> final : public TaskPromiseBase<void, Object> {
public:
    using TaskPromiseBase<void, Object>::TaskPromiseBase;
    Task<> get_return_object() { return this->Begin(*this); }
    void return_void() { this->source_.Store(); }
};

}  // namespace detail
}  // namespace engine

template <class T, class... Args>
struct std::coroutine_traits<engine::Task<T>, Args...> {
    using promise_type = engine::detail::TaskPromise<T, typename engine::detail::ObjectOf<Args...>::Type>;
};
