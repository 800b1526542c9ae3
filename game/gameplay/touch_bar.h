// Places that the player's controls touch, and the toggle states that they fill while touched.
#pragma once
#include <set>

#include "engine/physics/areas.h"
#include "game/gameplay/toggle_state.h"

namespace engine {
class LineRenderer;
class ParticleSystem;
class Renderer;
class SpriteRenderer;
}  // namespace engine

namespace Durazi {

class TouchPoint : public engine::Component {
public:
    engine::Ref<ToggleState> toggleState;
    std::vector<std::string> validControlTags;  // of the controls that may touch it
    float touchTailLastingDuration = 0.07f;     // seconds for which it stays full after the last touch
    engine::Event<TouchPoint&, const std::string& /*tag*/> Touched;  // in every fixed step of a contact

    void HandleTouchIfTagMatches(const std::string& tag);
    void HandleTouchExitIfTagMatches(const std::string& tag);
    engine::Task<> SimulateTouch(float duration);  // seconds; as if something touched it
    void DeactivateTouch();
    bool IsInAnyTouch() const { return !touchedTags_.empty() || isInSimulatedTouchCount_ > 0; }
    bool IsValidTag(const std::string& tag) const;

    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDisable() override;

protected:
    virtual void HandleActivated() = 0;
    virtual void HandleDeactivated() = 0;

private:
    void HandleTouch();
    void HandleTouchExit();

    std::set<std::string> touchedTags_;
    int isInSimulatedTouchCount_ = 0;
    std::optional<double> timeOfLastPendingExit_;  // seconds of the fixed steps
};

// One that is seen. The areas on its node and below it notice the controls.
class TouchBar final : public TouchPoint {
public:
    engine::Ref<engine::LineRenderer> lineRenderer;
    engine::Ref<engine::SpriteRenderer> spriteRenderer;
    engine::vec4 onTintColor{1, 0.92156863f, 0.015686275f, 1}, offTintColor{0.5f, 0.5f, 0.5f, 1};
    // Seen while it is touched.
    engine::Ref<engine::Renderer> hoverGraphic;
    engine::Ref<engine::Node> hoverObject;
    engine::Ref<engine::ParticleSystem> hoverEffect;

    void SetAlwaysActivated(bool on);
    void Refresh();

    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;

protected:
    void HandleActivated() override { Refresh(); }
    void HandleDeactivated() override { Refresh(); }

private:
    std::optional<bool> shownActive_;
};

// A ring of touch points. A hand can cross it so fast that no camera picture shows it on the points in between: these
// count as touched too.
class TouchPointChain final : public engine::Component {
public:
    std::vector<engine::Ref<TouchPoint>> touchPointsInOrder;
    int chainPropagateCount = 3;                 // how many steps along the ring, on each side
    float minimalInterPointTimeInterval = 0.2f;  // seconds for each step

    void Fields(engine::FieldList&) override;
    void OnCreate() override;

private:
    void HandleTouched(size_t index, const std::string& tag);
    std::vector<std::map<std::string, double>> lastTouchedTimeByTag_;  // of each point, in seconds of the fixed steps
};

}  // namespace Durazi
