#include "engine/async/event.h"

#include <mutex>

#include "engine/async/main_thread.h"

namespace engine::detail {

static std::mutex lock;  // for the lists of all events; held for a few instructions only

EventBase::Reading::Reading(const EventBase& event) {
    std::lock_guard guard(lock);
    list_ = event.list_;
    if (list_) list_->readers.fetch_add(1, std::memory_order_relaxed);
}
bool EventBase::IsEmpty() const {
    std::lock_guard guard(lock);
    return !list_ || list_->removed == list_->handlers.size();
}

// Called under the lock.
EventBase::List& EventBase::Editable() {
    if (!list_ || list_->readers.load(std::memory_order_acquire) > 0) {
        auto copy = std::make_shared<List>();
        if (list_) {
            copy->handlers = list_->handlers;
            copy->removed = list_->removed;
        }
        list_ = std::move(copy);
    }
    return *list_;
}

void EventBase::Add(const Owner& owner, std::unique_ptr<Handler> handler) {
    RequireMainThread();
    handler->event = this;
    handler->owner = &owner;
    owner.Own(*handler);
    std::lock_guard guard(lock);
    auto& handlers = Editable().handlers;
    handler->place = handlers.size();
    handlers.push_back(std::move(handler));
}

template <class Test>
void EventBase::RemoveIf(Test test, size_t begin, size_t end) {
    std::vector<std::shared_ptr<Handler>> gone;  // outlives the lock: what a handler holds may end others
    std::lock_guard guard(lock);
    if (!list_) return;
    RequireMainThread();
    List& list = Editable();
    for (size_t i = begin; i < std::min(end, list.handlers.size()); ++i) {
        auto& handler = list.handlers[i];
        if (!handler || !test(*handler)) continue;
        handler->active = false;
        handler->Unlink();
        gone.push_back(std::move(handler));
    }
    list.removed += gone.size();
    if (list.removed * 2 <= list.handlers.size()) return;
    std::erase(list.handlers, nullptr);
    list.removed = 0;
    for (size_t i = 0; i < list.handlers.size(); ++i) list.handlers[i]->place = i;
}

void EventBase::Remove(const Owner& owner) {
    RemoveIf([&](const Handler& handler) { return handler.owner == &owner; }, 0, SIZE_MAX);
}
void EventBase::Clear() {
    RemoveIf([](const Handler&) { return true; }, 0, SIZE_MAX);
}
void EventBase::Handler::OwnerEnded() {
    event->RemoveIf([](const Handler&) { return true; }, place, place + 1);
}

}  // namespace engine::detail
