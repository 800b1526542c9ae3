// Short fades for what shows the focus. A task knows its target and two values; a runner on the target's node moves
// from the first to the second.
#pragma once
#include <glm/common.hpp>

#include "engine/ui/canvas.h"
#include "engine/ui/fillable.h"

namespace Halix::KeyboardNavigation::Tweener {

template <class T>
concept ITweenTask = requires(const T& task, float progress) { task.TweenValue(progress); };

// Runs one task at a time. A new one takes over where the old one stands.
template <class Task>
class TweenTaskRunner final : public engine::Component {
    static_assert(ITweenTask<Task>);

public:
    void OnCreate() override { SetEnabled(false); }
    void OnUpdate() override;
    void OnDisable() override;  // a task that is cut short jumps to its end

    // `onComplete` is also called when the task is replaced or cut short.
    void Run(const Task& task, float duration, bool ignoreTimeScale, std::function<void()> onComplete = {});
    bool IsRunning() const { return isRunning_; }

private:
    void TellDone() {
        if (const auto done = std::exchange(doneCallback_, nullptr)) done();
    }

    Task currTask_;
    std::function<void()> doneCallback_;
    double taskElapsedTime_ = 0, taskDuration_ = 0;  // seconds
    bool isRunning_ = false, taskIgnoreTimeScale_ = false;
};

// Moves a field of its target away from where it stood when the task was made.
template <class T, class V, V T::* field>
struct FieldTweenTask {
    using Target = T;
    using Value = V;
    using Runner = TweenTaskRunner<FieldTweenTask>;

    FieldTweenTask() = default;
    FieldTweenTask(Target& t, Value to) : target(t), startValue(t.*field), targetValue(to) {}
    void TweenValue(float progress) const {
        (*target).*field = glm::mix(startValue, targetValue, glm::clamp(progress, 0.f, 1.f));
    }

    engine::Ref<Target> target;
    Value startValue{}, targetValue{};
};
using GraphicColorTweenTask = FieldTweenTask<engine::Graphic, engine::vec4, &engine::Graphic::color>;
using ImageFillTweenTask = FieldTweenTask<engine::Fillable, float, &engine::Fillable::fillAmount>;
using CanvasGroupAlphaTweenTask = FieldTweenTask<engine::CanvasGroup, float, &engine::CanvasGroup::alpha>;

template <class Task>
void TweenTaskRunner<Task>::Run(const Task& task, float duration, bool ignoreTimeScale,
                                std::function<void()> onComplete) {
    if (!GetNode().IsActiveInHierarchy()) {
        task.TweenValue(1);
        if (onComplete) onComplete();
        return;
    }
    TellDone();
    SetEnabled(true);
    doneCallback_ = std::move(onComplete);
    currTask_ = task;
    currTask_.TweenValue(0);
    taskElapsedTime_ = 0;
    taskDuration_ = duration;
    isRunning_ = true;
    taskIgnoreTimeScale_ = ignoreTimeScale;
}

template <class Task>
void TweenTaskRunner<Task>::OnUpdate() {
    taskElapsedTime_ += taskIgnoreTimeScale_ ? engine::Frames().UnscaledDelta() : engine::Frames().Delta();
    if (!isRunning_ || engine::FrameLoop::Reached(taskElapsedTime_, taskDuration_))
        SetEnabled(false);
    else
        currTask_.TweenValue(float(taskElapsedTime_ / taskDuration_));
}

template <class Task>
void TweenTaskRunner<Task>::OnDisable() {
    if (std::exchange(isRunning_, false)) currTask_.TweenValue(1);
    TellDone();
}

}  // namespace Halix::KeyboardNavigation::Tweener
