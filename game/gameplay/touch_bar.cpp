#include "game/gameplay/touch_bar.h"

#include "engine/graphics/particles.h"

template struct engine::Registered<Durazi::TouchBar>;
template struct engine::Registered<Durazi::TouchPointChain>;

namespace Durazi {

// ---- touch points

void TouchPoint::Fields(engine::FieldList& f) {
    FIELDS(f, toggleState, validControlTags, touchTailLastingDuration);
}

void TouchPoint::OnStart() {
    toggleState->SetProgress(0);
}

void TouchPoint::OnDisable() {
    DeactivateTouch();  // otherwise it would stay full until it is used again
}

bool TouchPoint::IsValidTag(const std::string& tag) const {
    return std::ranges::find(validControlTags, tag) != validControlTags.end();
}

void TouchPoint::HandleTouchIfTagMatches(const std::string& tag) {
    if (!IsValidTag(tag)) return;
    touchedTags_.insert(tag);
    HandleTouch();
    Touched.Raise(*this, tag);
}

void TouchPoint::HandleTouchExitIfTagMatches(const std::string& tag) {
    if (!IsValidTag(tag)) return;
    touchedTags_.erase(tag);
    if (!IsInAnyTouch()) HandleTouchExit();
}

void TouchPoint::HandleTouch() {
    timeOfLastPendingExit_.reset();
    toggleState->SetProgress(1);
    HandleActivated();
}

void TouchPoint::HandleTouchExit() {
    if (touchTailLastingDuration > 0)
        timeOfLastPendingExit_ = engine::Frames().FixedTime();
    else
        DeactivateTouch();
}

void TouchPoint::DeactivateTouch() {
    timeOfLastPendingExit_.reset();
    toggleState->SetProgress(0);
    HandleDeactivated();
}

engine::Task<> TouchPoint::SimulateTouch(float duration) {
    ++isInSimulatedTouchCount_;
    HandleTouch();
    co_await engine::Seconds(duration);
    --isInSimulatedTouchCount_;
    if (!IsInAnyTouch()) HandleTouchExit();
}

void TouchPoint::OnUpdate() {
    if (timeOfLastPendingExit_ &&
        engine::Frames().FixedTime() > *timeOfLastPendingExit_ + double(touchTailLastingDuration))
        DeactivateTouch();
}

// ---- bars

void TouchBar::Fields(engine::FieldList& f) {
    TouchPoint::Fields(f);
    FIELDS(f, Optional(lineRenderer), Optional(spriteRenderer), onTintColor, offTintColor, Optional(hoverGraphic),
           Optional(hoverObject), Optional(hoverEffect));
}

void TouchBar::OnCreate() {
    for (auto* area : GetNode().GetInTree<engine::Area>(true)) {
        area->Inside.Add(*this, [this](engine::Collider& by) { HandleTouchIfTagMatches(by.GetNode().tag); });
        area->Left.Add(*this, [this](engine::Collider& by) { HandleTouchExitIfTagMatches(by.GetNode().tag); });
    }
}

void TouchBar::OnStart() {
    TouchPoint::OnStart();
    Refresh();
}

void TouchBar::OnUpdate() {
    TouchPoint::OnUpdate();
    Refresh();  // a note may have used up its state
}

void TouchBar::SetAlwaysActivated(bool on) {
    toggleState->SetAlwaysOn(on);
    Refresh();
}

void TouchBar::Refresh() {
    const bool active = toggleState->IsFullProgress();
    if (shownActive_ == active) return;
    shownActive_ = active;
    const engine::vec4 color = active ? onTintColor : offTintColor;
    if (lineRenderer) lineRenderer->startColor = lineRenderer->endColor = color;
    if (spriteRenderer) spriteRenderer->color = color;
    if (hoverGraphic) hoverGraphic->SetEnabled(active);
    if (hoverObject) hoverObject->SetActive(active);
    if (hoverEffect) active ? hoverEffect->Play() : hoverEffect->Stop();
}

// ---- rings

void TouchPointChain::Fields(engine::FieldList& f) {
    FIELDS(f, touchPointsInOrder, chainPropagateCount, minimalInterPointTimeInterval);
}

void TouchPointChain::OnCreate() {
    lastTouchedTimeByTag_.resize(touchPointsInOrder.size());
    for (size_t i = 0; i < touchPointsInOrder.size(); ++i)
        touchPointsInOrder[i]->Touched.Add(*this,
                                           [this, i](TouchPoint&, const std::string& tag) { HandleTouched(i, tag); });
}

void TouchPointChain::HandleTouched(size_t index, const std::string& tag) {
    constexpr float simulatedTouchDuration = 0.03f;  // seconds
    const double now = engine::Frames().FixedTime();
    lastTouchedTimeByTag_[index][tag] = now;
    const int count = int(touchPointsInOrder.size());
    auto neighbour = [&](int steps) { return size_t(((int(index) + steps) % count + count) % count); };

    for (int side : {-1, 1})
        for (int steps = 1; steps <= chainPropagateCount; ++steps) {
            const auto& times = lastTouchedTimeByTag_[neighbour(side * steps)];
            const auto last = times.find(tag);
            const double earliest = now - double(minimalInterPointTimeInterval) * steps;
            if (last == times.end() || last->second <= earliest || last->second >= now) continue;
            for (int i = 1; i < steps; ++i)
                touchPointsInOrder[neighbour(side * i)]->SimulateTouch(simulatedTouchDuration).Forget();
            break;
        }
}

}  // namespace Durazi
