#include "engine/async/event.h"

#include <mutex>

namespace engine::detail {

static std::mutex lock;  // for the lists of all events; held for a few instructions only

std::shared_ptr<const EventBase::List> EventBase::Handlers() const {
    std::lock_guard guard(lock);
    return handlers_;
}

void EventBase::Add(const Owner& owner, std::unique_ptr<Handler> handler) {
    handler->event = this;
    handler->owner = &owner;
    owner.Own(*handler);
    std::lock_guard guard(lock);
    auto list = handlers_ ? std::make_shared<List>(*handlers_) : std::make_shared<List>();
    list->push_back(std::move(handler));
    handlers_ = std::move(list);
}

template <class Test>
void EventBase::RemoveIf(Test test) {
    std::shared_ptr<const List> old;  // outlives the lock: it may destroy handlers
    std::lock_guard guard(lock);
    if (!handlers_) return;
    auto rest = std::make_shared<List>();
    for (auto& handler : *handlers_) {
        if (!test(*handler)) {
            rest->push_back(handler);
        } else {
            handler->active = false;
            handler->Unlink();
        }
    }
    old = std::move(handlers_);
    if (!rest->empty()) handlers_ = std::move(rest);
}

void EventBase::Remove(const Owner& owner) {
    RemoveIf([&](const Handler& handler) { return handler.owner == &owner; });
}
void EventBase::Clear() {
    RemoveIf([](const Handler&) { return true; });
}
void EventBase::Handler::OwnerEnded() {
    event->RemoveIf([this](const Handler& handler) { return &handler == this; });
}

}  // namespace engine::detail
