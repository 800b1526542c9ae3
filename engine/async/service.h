// Something that a running program has one of: made on first use, gone with its frame loop. Every test begins anew.
#pragma once
#include "engine/async/coroutine.h"
#include "engine/async/main_thread.h"

namespace engine {

namespace detail {
template <class T>
struct ServiceHolder final : Owned {
    T service;
    static inline ServiceHolder* current = nullptr;
    ~ServiceHolder() { current = nullptr; }
    void OwnerEnded() override { delete this; }
};
}  // namespace detail

template <class T>
T& Service() {
    RequireMainThread();
    using Holder = detail::ServiceHolder<T>;
    if (!Holder::current) Program().Own(*(Holder::current = new Holder));
    return Holder::current->service;
}

}  // namespace engine
