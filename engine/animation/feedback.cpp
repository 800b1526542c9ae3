#include "engine/animation/feedback.h"

#include <numbers>

#include "engine/base/log.h"

template struct engine::Registered<engine::FeedbackSequence>;
template struct engine::Registered<engine::WaitStep>;
template struct engine::Registered<engine::ActivateStep>;
template struct engine::Registered<engine::CallStep>;
template struct engine::Registered<engine::MoveStep>;
template struct engine::Registered<engine::ScaleStep>;
template struct engine::Registered<engine::TurnStep>;
template struct engine::Registered<engine::AnchorStep>;
template struct engine::Registered<engine::ShakeStep>;

namespace engine {

void FeedbackSequence::Fields(FieldList& f) {
    FIELDS(f, steps);
}

void FeedbackSequence::Initialize() {
    // A step sees its target as the ones before will leave it. Nothing of this is ever drawn.
    for (auto& step : steps) step->Capture();
    for (auto step = steps.rbegin(); step != steps.rend(); ++step) (*step)->Release();
    for (auto& step : steps) step->captured_ = true;
}

std::vector<FeedbackSequence::Placed> FeedbackSequence::Place() const {
    std::vector<Placed> placed;
    float earliest = 0, end = 0;
    for (auto& step : steps) {
        if (!step->active) continue;
        if (dynamic_cast<WaitStep*>(step.get())) earliest = end;
        float begin = earliest + step->delay;
        end = std::max(end, begin + step->Length());
        if (dynamic_cast<WaitStep*>(step.get())) earliest = end;
        placed.push_back({*step, begin, begin + step->Length()});
    }
    return placed;
}

Task<> FeedbackSequence::Play(Options options) {
    if (!GetNode().IsActiveInHierarchy()) {
        LogWarning(
            "Object {0} Warning: It will cause await-twice issue if the feedbacks are called when "
            "activeInHierarchy is false.",
            GetNode().name);
        co_return;
    }
    if (std::ranges::any_of(steps, [](auto& step) { return !step->captured_; })) Initialize();

    const unsigned play = ++play_;
    auto placed = Place();
    float length = 0;
    for (auto& [step, begin, end] : placed) length = std::max(length, end);
    if (options.reversed) std::ranges::reverse(placed);
    const double speed = (options.animate ? animateRatio : instantRatio) * options.durationMultiplier,
                 start = Frames().Time();
    for (float before = options.reversed ? length + 1 : -1;; co_await NextFrame()) {
        if (play != play_) co_return;
        // What is shorter than a frame is never seen on its way.
        bool done = length * speed < 1. / 60 || FrameLoop::Reached(Frames().Time(), start + length * speed);
        float passed = done ? length : float((Frames().Time() - start) / speed);
        float now = options.reversed ? length - passed : passed;
        for (auto& [step, begin, end] : placed) {
            bool isDue = options.reversed ? now <= end && before > begin : now >= begin && before < end;
            if (!isDue || step->when == (options.reversed ? Step::When::Forward : Step::When::Reversed)) continue;
            step->Show(begin < end ? std::clamp((now - begin) / (end - begin), 0.f, 1.f) : !options.reversed);
        }
        before = now;
        if (done) co_return;
    }
}

// ---- steps ----

void Step::Fields(FieldList& f) {
    FIELDS(f, label, active, when, delay);
}
void ActivateStep::Fields(FieldList& f) {
    Step::Fields(f);
    FIELDS(f, target, show);
}
void NodeStep::Fields(FieldList& f) {
    ValueStep::Fields(f);
    FIELDS(f, target);
}
void AnchorStep::Fields(FieldList& f) {
    ValueStep::Fields(f);
    FIELDS(f, target);
}
void AnchorStep::Set(const vec4& value) {
    target->anchorMin = {value.x, value.y};
    target->anchorMax = {value.z, value.w};
}

void ShakeStep::Fields(FieldList& f) {
    Step::Fields(f);
    FIELDS(f, target, strength, duration, count);
}
void ShakeStep::Show(float part) {
    vec3 offset = strength * (1 - part) * std::sin(part * float(count) * 2 * std::numbers::pi_v<float>);
    if (part >= 1) offset = vec3(0);
    target->position += offset - offset_;
    offset_ = offset;
}

void CallStep::Fields(FieldList& f) {
    Step::Fields(f);
    FIELDS(f, target, operation);
}
static bool Call(const Node& node, std::string_view name, bool really) {
    for (auto& component : node.Components())
        for (auto& [known, operation] : component->type->Fields().operations)
            if (known == name) {
                if (really) (static_cast<Object&>(*component).*operation)();
                return true;
            }
    return false;
}
void CallStep::Loaded() {
    if (target && !Call(*target, operation, false))
        throw std::runtime_error("nothing on '" + target->name + "' offers the operation '" + operation + "'");
}
void CallStep::Show(float) {
    Call(*target, operation, true);
}

}  // namespace engine
