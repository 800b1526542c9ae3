// Stream<T>: values that are asked for one by one. Written as a coroutine that yields them.
#pragma once
#include <memory>
#include <optional>

#include "engine/async/combine.h"
#include "engine/async/threads.h"

namespace engine {

template <class T>
class Stream {
public:
    class promise_type;

    Stream(Stream&& other) noexcept : promise_(std::exchange(other.promise_, nullptr)) {}
    Stream& operator=(Stream other) noexcept {
        std::swap(promise_, other.promise_);
        return *this;
    }
    ~Stream() {
        if (promise_) promise_->Drop();
    }

    // co_await Next() gives true when there is a new value and false when the stream has ended. A wait
    // that is given up loses nothing: the answer is kept for the next one.
    auto Next() { return NextWait{promise_}; }
    const T& Current() const { return *promise_->current; }

    // For whoever waits for several things: Arrival ends when there is something to take (never, once
    // the end was taken), Take takes the next value if it is there.
    auto Arrival() { return ArrivalWait{promise_}; }
    bool Take() { return promise_->HasAnswer() && promise_->TakeAnswer(); }
    bool Ended() const { return promise_->endTaken; }

private:
    struct NextWait {
        promise_type* promise;
        bool Ready() { return promise->endTaken || promise->HasAnswer(); }
        void Wait(Waiter& waiter) { promise->consumer.Add(waiter); }
        bool Result() { return !promise->endTaken && promise->TakeAnswer(); }
    };
    struct ArrivalWait {
        promise_type* promise;
        bool Ready() { return promise->HasAnswer(); }
        void Wait(Waiter& waiter) { promise->consumer.Add(waiter); }
        void Result() {}
    };
    explicit Stream(promise_type* promise) : promise_(promise) {}
    promise_type* promise_;
};

template <class T>
class Stream<T>::promise_type : public Coroutine {
public:
    Stream get_return_object() {
        SetPromise(*this);
        return Stream(this);
    }
    std::optional<T> current;
    WaitList consumer;
    bool endTaken = false;

    bool HasAnswer() {  // asks for the next value, unless that was done before
        if (!asked_ && !endTaken) {
            asked_ = true;
            Resume();
        }
        return answered_;
    }
    bool TakeAnswer() {
        asked_ = answered_ = false;
        endTaken = ended_;
        if (error_) std::rethrow_exception(std::exchange(error_, nullptr));
        return !ended_;
    }

    auto initial_suspend() noexcept { return Pause{this, false}; }
    auto yield_value(T value) {
        current = std::move(value);
        return Pause{this, true};
    }
    void return_void() { ended_ = true; }
    void unhandled_exception() {
        ended_ = true;
        error_ = std::current_exception();
    }
    auto final_suspend() noexcept { return Pause{this, true}; }

private:
    struct Pause {
        promise_type* promise;
        bool answer;
        bool await_ready() const noexcept { return false; }
        void await_suspend(std::coroutine_handle<>) const noexcept {
            promise_type* p = promise;
            if (!answer) return void(p->Suspend());
            p->answered_ = true;
            if (p->Suspend()) p->consumer.ResumeAll();
        }
        void await_resume() const noexcept {}
    };
    bool asked_ = false, answered_ = false, ended_ = false;
    std::exception_ptr error_;
};

// Calls the function with every value until the stream or the owner ends.
template <class T, class F>
Task<> ForEach(const Owner&, Stream<T> values, F function) {
    for (;;) {
        bool more = co_await values.Next();
        if (!more) co_return;
        try {
            function(values.Current());
        } catch (...) {
            onError("a stream's reader", std::current_exception());
        }
    }
}

// A value that tells when it is set. Every assignment counts, also of an equal value.
template <class T>
class Property {
public:
    explicit Property(T value = T()) : state_(std::make_shared<State>(std::move(value))) {}
    Property(const Property&) = delete;
    Property& operator=(const Property&) = delete;
    ~Property() {
        state_->closed = true;
        if (!state_->changed.IsEmpty())
            PostToMain([state = state_] { state->changed.ResumeAll(); });  // not inside a destructor
    }

    const T& Get() const { return state_->value; }
    void Set(T value) { state_->Set(std::move(value)); }

    // The current value first, then each later one. Who is busy when a value is set gets the newest
    // value next, never an old one.
    Stream<T> Values() const { return Follow(state_, state_->version - 1); }
    Stream<T> Changes() const { return Follow(state_, state_->version); }

    // Copies every value of the stream into this property until the token is cancelled.
    void Bind(Stream<T> source, CancelToken token) {
        Copy(Program(), state_, std::move(source), std::move(token)).Forget();
    }

private:
    struct State {
        explicit State(T v) : value(std::move(v)) {}
        void Set(T v) {
            value = std::move(v);
            ++version;
            changed.ResumeAll();
        }
        T value;
        unsigned version = 1;
        bool closed = false;
        WaitList changed;
    };
    static Stream<T> Follow(std::shared_ptr<State> state, unsigned seen) {
        for (;;) {
            while (state->version == seen) {
                if (state->closed) co_return;
                co_await ListWait{&state->changed};
            }
            seen = state->version;
            co_yield state->value;
        }
    }
    static Task<> Copy(const Owner&, std::shared_ptr<State> state, Stream<T> source, CancelToken token) {
        for (;;) {
            bool more = co_await Cancellable(source.Next(), token);
            if (!more || state->closed) co_return;
            state->Set(source.Current());
        }
    }
    std::shared_ptr<State> state_;
};

}  // namespace engine
