// Changes something over time:
//     co_await TweenTo(*title, title->position, vec3(0), 0.5f, Easing::OutCubic);
// A tween belongs to its target and ends with it. It runs in scaled time.
#pragma once
#include <functional>
#include <glm/common.hpp>

#include "engine/animation/easing.h"
#include "engine/async/task.h"
#include "engine/objects/geometry.h"

namespace engine {

namespace detail {
struct TweenState;
}

// A handle: dropping it changes nothing. Whoever awaits a tween that is stopped is cancelled.
class Tween {
public:
    void Kill();    // leaves everything as it is now
    void Rewind();  // puts it back to where it began
    bool IsRunning() const;
    Tween& Until(CancelToken token);  // kills it when the token ends

    bool Ready() const { return done_.Ready(); }
    void Wait(Waiter& waiter) const { done_.Wait(waiter); }
    void Result() const { done_.Result(); }
    Task<> GetTask() const { return done_; }

private:
    friend Tween Animate(const Object&, float, std::function<void(float)>, Easing, float);
    Tween(std::shared_ptr<detail::TweenState> state, Task<> done) : state_(std::move(state)), done_(std::move(done)) {}
    std::shared_ptr<detail::TweenState> state_;
    Task<> done_;
};

// Calls the step once a frame with a number that gets from 0 to 1. After the delay; without time, at once.
Tween Animate(const Object& target, float seconds, std::function<void(float)> step, Easing easing = Easing::OutQuad,
              float delay = 0);

// Brings a member of the target to a value: a number, a place, a size, a colour or its alpha.
template <class T>
Tween TweenTo(const Object& target, T& member, std::type_identity_t<T> to, float seconds,
              Easing easing = Easing::OutQuad, float delay = 0) {
    auto step = [&member, from = std::optional<T>(), to](float part) mutable {
        if (!from) from = member;  // where it is when the delay is over
        member = glm::mix(*from, to, part);
    };
    return Animate(target, seconds, step, easing, delay);
}

void KillTweens(const Object& target);
void RewindTweens(const Object& target);

}  // namespace engine
