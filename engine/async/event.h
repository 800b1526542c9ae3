// Event<Args...>: functions to call when something happens, in the order in which they were added.
#pragma once
#include <atomic>
#include <memory>
#include <utility>
#include <vector>

#include "engine/async/coroutine.h"
#include "engine/async/task.h"

namespace engine {

namespace detail {

class EventBase {
public:
    EventBase() = default;
    EventBase(const EventBase&) = delete;
    EventBase& operator=(const EventBase&) = delete;
    ~EventBase() { Clear(); }

    void Remove(const Owner& owner);  // all handlers of this owner
    void Clear();
    bool IsEmpty() const;

protected:
    struct Handler : Owned {
        virtual ~Handler() = default;
        void OwnerEnded() final;
        EventBase* event = nullptr;
        const Owner* owner = nullptr;
        size_t place = 0;  // in the event's list
        std::atomic<bool> active = true;
    };
    struct List {
        std::vector<std::shared_ptr<Handler>> handlers;  // null where one was removed
        size_t removed = 0;
        std::atomic<int> readers = 0;
    };
    // The handlers as they are now. They stay whole whatever is called, even if it destroys the event.
    class Reading {
    public:
        explicit Reading(const EventBase&);
        ~Reading() {
            if (list_) list_->readers.fetch_sub(1, std::memory_order_release);
        }
        Reading(const Reading&) = delete;
        auto begin() const { return list_ ? list_->handlers.data() : nullptr; }
        auto end() const { return list_ ? begin() + list_->handlers.size() : nullptr; }

    private:
        std::shared_ptr<List> list_;
    };
    void Add(const Owner& owner, std::unique_ptr<Handler> handler);

private:
    List& Editable();
    template <class Test>
    void RemoveIf(Test test, size_t begin, size_t end);
    std::shared_ptr<List> list_;  // replaced by a copy when it must change while somebody reads it
};

}  // namespace detail

// Raised on any thread. Handlers are added and removed on the main thread, also while the event is being raised; one
// that was removed is not called any more. Who destroys an object whose handlers run on another thread must stop the
// source of these calls first.
template <class... Args>
class Event : public detail::EventBase {
public:
    template <class F>
    void Add(const Owner& owner, F function) {  // ends with its owner
        struct Function final : Callable {
            explicit Function(F&& f) : function(std::move(f)) {}
            void Call(Args... args) override { function(args...); }
            F function;
        };
        EventBase::Add(owner, std::unique_ptr<Handler>(new Function(std::move(function))));
    }
    void Raise(Args... args) const {
        for (auto& handler : Reading(*this))
            if (handler && handler->active) {
                try {
                    static_cast<Callable&>(*handler).Call(args...);
                } catch (...) {
                    // The handler may have destroyed its owner.
                    onError(handler->active ? handler->owner->Describe() : "", std::current_exception());
                }
            }
    }

private:
    struct Callable : Handler {
        virtual void Call(Args... args) = 0;
    };
};

}  // namespace engine
