// The base of everything that waits: lists of suspended coroutines, and the owners they belong to.
// Coroutines run on the main thread only.
#pragma once
#include <coroutine>
#include <cstddef>
#include <exception>
#include <string>
#include <utility>

namespace engine {

// The one error that means "stopped on purpose".
struct Cancelled final : std::exception {
    const char* what() const noexcept override { return "cancelled"; }
};

// A member of a ring. It leaves the ring when it dies, so no list ever points at something dead.
class Link {
public:
    Link() = default;
    Link(const Link&) : Link() {}  // a copy starts outside any ring
    Link& operator=(const Link&) = delete;
    ~Link() { Unlink(); }

    bool IsLinked() const { return next_ != this; }
    Link* Next() const { return next_; }
    void Unlink() {
        prev_->next_ = next_;
        next_->prev_ = prev_;
        prev_ = next_ = this;
    }
    void InsertBefore(Link& other) {
        Unlink();
        prev_ = other.prev_;
        next_ = &other;
        prev_->next_ = other.prev_ = this;
    }

private:
    Link* prev_ = this;
    Link* next_ = this;
};

// Something that ends with its owner: a running coroutine, an event subscription.
class Owned : public Link {
public:
    virtual void OwnerEnded() = 0;

protected:
    ~Owned() = default;
};

// A component, a service: whatever has coroutines as members. Nothing it owns runs after EndOwned.
class Owner {
public:
    Owner() = default;
    Owner(const Owner&) {}  // a copy owns nothing yet
    Owner& operator=(const Owner&) { return *this; }
    virtual ~Owner() { EndOwned(); }
    virtual std::string Describe() const { return {}; }  // for the log: "FadeStep on menu/title"
    // Call it before the members die if a coroutine's local objects use them on their way out; the scene
    // does so for every component.
    void EndOwned();
    void Own(Owned& item) const { item.InsertBefore(owned_); }

private:
    mutable Link owned_;
};

Owner& Program();   // owns the coroutines that belong to no object
void EndProgram();  // drops them all; for the end of main and of every test

class Waiter;

// What the promises of all our coroutines have in common.
class Coroutine : public Owned {
public:
    void Resume() {
        if (std::exchange(suspended_, false))
            handle_.resume();
        else
            woken_ = true;  // by its own test
    }
    // Tests the waiter's condition and resumes when it is met. The test is part of the coroutine's frame and may end or
    // wake it: that happens when the test is over.
    void Test(Waiter&);
    // Ends the coroutine where it waits, or at its next wait if it is running now.
    void Drop() {
        Unlink();
        if (suspended_)
            handle_.destroy();
        else
            dropped_ = true;
    }
    // False: the coroutine was dropped while it ran, and its frame is gone now.
    bool Suspend() {
        suspended_ = true;
        if (dropped_)
            handle_.destroy();
        else
            return true;
        return false;
    }

    template <class Wait>
    auto await_transform(Wait wait);

protected:
    template <class Promise>
    void SetPromise(Promise& promise) {
        handle_ = std::coroutine_handle<Promise>::from_promise(promise);
    }
    ~Coroutine() = default;
    bool WasDropped() const { return dropped_; }  // while it ran: its owner is gone

private:
    void OwnerEnded() final { Drop(); }

    std::coroutine_handle<> handle_;
    bool suspended_ = false;
    bool dropped_ = false;
    bool woken_ = false;
};

// A condition that the frame loop tests for a waiter before it resumes it.
struct Condition {
    virtual bool IsMet() = 0;

protected:
    ~Condition() = default;
};

// The place of one coroutine in one list.
class Waiter : public Link {
public:
    Coroutine* coroutine = nullptr;
    Condition* condition = nullptr;
    bool resumed = false;

    void Resume() {
        Unlink();
        resumed = true;
        coroutine->Resume();
    }
};

// Coroutines that wait for the same thing, in order of arrival.
class WaitList {
public:
    void Add(Waiter& waiter) { waiter.InsertBefore(head_); }
    bool IsEmpty() const { return !head_.IsLinked(); }
    void TakeFrom(WaitList& other);
    void ResumeAll();  // those that wait now; they may destroy this list, each other, or wait again
    void ResumeMet();  // the same, without those whose condition is not met; these keep their places

private:
    Link head_;
};

// co_await takes any value with these three operations:
//   bool Ready()         no need to suspend
//   void Wait(Waiter&)   put the waiter where it will be resumed
//   T Result()           what co_await gives, or throws
template <class Wait>
class Await : Waiter {
public:
    Await(Coroutine* c, Wait&& wait) : wait_(std::move(wait)) { coroutine = c; }
    bool await_ready() { return wait_.Ready(); }
    void await_suspend(std::coroutine_handle<>) {
        if (coroutine->Suspend()) wait_.Wait(*this);
    }
    decltype(auto) await_resume() { return std::move(wait_).Result(); }

private:
    Wait wait_;
};

// Waits for the next ResumeAll of a list.
struct ListWait {
    WaitList* list;
    bool Ready() const { return false; }
    void Wait(Waiter& waiter) const { list->Add(waiter); }
    void Result() const {}
};

template <class Wait>
auto Coroutine::await_transform(Wait wait) {
    return Await<Wait>(this, std::move(wait));
}

}  // namespace engine
