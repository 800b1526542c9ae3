#include "engine/animation/tween.h"

#include "engine/async/frame_loop.h"
#include "engine/async/service.h"

namespace engine {

struct detail::TweenState {
    const Object* target;
    std::function<void(float)> step;
    std::optional<CancelToken> token;
    bool stopped = false;  // also when it has ended or the target is gone: then the step must not run any more

    void Rewind() {
        if (!std::exchange(stopped, true)) step(0);
    }
};
using detail::TweenState;

static std::vector<std::weak_ptr<TweenState>>& Running() {
    return Service<std::vector<std::weak_ptr<TweenState>>>();
}

static Task<> Run(const Owner&, std::shared_ptr<TweenState> tween, float seconds, Easing easing, float delay) {
    struct End {
        TweenState& tween;
        ~End() { tween.stopped = true; }
    } end{*tween};
    double start = Frames().Time() + delay;
    if (seconds > 0 || delay > 0) {
        for (;;) {
            co_await NextFrame();
            if (tween->stopped || (tween->token && tween->token->IsDone())) throw Cancelled();
            double now = Frames().Time();
            if (FrameLoop::Reached(now, start + seconds)) break;
            if (now >= start) tween->step(Eased(easing, float((now - start) / seconds)));
        }
    }
    tween->step(1);
}

Tween Animate(const Object& target, float seconds, std::function<void(float)> step, Easing easing, float delay) {
    auto state = std::make_shared<TweenState>(&target, std::move(step));
    auto& running = Running();
    std::erase_if(running, [](auto& old) { return old.expired(); });
    running.push_back(state);
    return Tween(state, Run(target, state, seconds, easing, delay));
}

bool Tween::IsRunning() const {
    return !state_->stopped;
}
void Tween::Kill() {
    state_->stopped = true;
}
void Tween::Rewind() {
    state_->Rewind();
}
Tween& Tween::Until(CancelToken token) {
    state_->token = std::move(token);
    return *this;
}

static std::vector<std::shared_ptr<TweenState>> RunningOn(const Object& target) {
    std::vector<std::shared_ptr<TweenState>> found;
    for (auto& entry : Running())
        if (auto tween = entry.lock(); tween && !tween->stopped && tween->target == &target) found.push_back(tween);
    return found;
}
void KillTweens(const Object& target) {
    for (auto& tween : RunningOn(target)) tween->stopped = true;
}
void RewindTweens(const Object& target) {
    for (auto& tween : RunningOn(target)) tween->Rewind();
}

}  // namespace engine
