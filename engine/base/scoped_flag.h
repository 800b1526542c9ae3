// Says that work is under way: the flag stays set while this lives. It falls however the work ends, also by an error or
// because the object that a coroutine belongs to is destroyed while it waits.
#pragma once

namespace engine {

class ScopedFlag {
public:
    explicit ScopedFlag(bool& flag) : flag_(flag) { flag_ = true; }
    ~ScopedFlag() { flag_ = false; }
    ScopedFlag(const ScopedFlag&) = delete;
    ScopedFlag& operator=(const ScopedFlag&) = delete;

private:
    bool& flag_;
};

}  // namespace engine
