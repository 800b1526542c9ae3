// Content that is read when it is first used: a catalogue names thousands of charts, and a play needs one.
#pragma once
#include "engine/base/log.h"
#include "engine/objects/library.h"

namespace engine {

// Used like an Asset, which it can also be made from. Main thread only.
template <class T>
class Lazy : public Address<T> {
public:
    Lazy() = default;
    Lazy(Asset<T> asset) : asset_(std::move(asset)) {}
    template <class U>
    Lazy(std::shared_ptr<U> asset) : asset_(std::move(asset)) {}

    const Asset<T>& Get() const {  // null when nothing is named, or when it can't be read, which is logged
        if (!asset_ && !this->name.empty() && !failed_) {
            try {
                asset_ = Content().Load<T>(this->name);
            } catch (const std::exception& error) {
                failed_ = true;
                LogError("{0}", error.what());
            }
        }
        return asset_;
    }
    explicit operator bool() const { return Get() != nullptr; }
    const T& operator*() const { return *Get(); }
    const T* operator->() const { return Get().get(); }

private:
    mutable Asset<T> asset_;
    mutable bool failed_ = false;
};

template <class T>
struct KindOf<Lazy<T>> {
    static constexpr Kind value = [] {
        Kind kind = KindOf<Address<T>>::value;
        kind.size = sizeof(Lazy<T>);
        kind.assign = [](void* to, const void* from) {
            *static_cast<Lazy<T>*>(to) = *static_cast<const Lazy<T>*>(from);
        };
        return kind;
    }();
};

}  // namespace engine
