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
    bool IsEmpty() const { return !Handlers(); }

protected:
    struct Handler : Owned {
        virtual ~Handler() = default;
        void OwnerEnded() final;
        EventBase* event = nullptr;
        const Owner* owner = nullptr;
        std::atomic<bool> active = true;
    };
    using List = std::vector<std::shared_ptr<Handler>>;

    void Add(const Owner& owner, std::unique_ptr<Handler> handler);
    std::shared_ptr<const List> Handlers() const;

private:
    template <class Test>
    void RemoveIf(Test test);
    std::shared_ptr<const List> handlers_;  // replaced by a new list at every change
};

}  // namespace detail

// Handlers may be added, removed and called on any thread, also while the event is being raised; one
// that was removed is not called any more. Who destroys an object whose handlers run on another thread
// must stop the source of these calls first.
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
        auto handlers = Handlers();  // stays whole whatever the handlers do, even if they destroy this event
        if (!handlers) return;
        for (auto& handler : *handlers)
            if (handler->active) {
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
