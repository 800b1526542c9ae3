// Hair and whatever else hangs from a person and swings after them.
#pragma once
#include "engine/objects/scene.h"

namespace Durazi {

// On a bone that hangs on its parent.
class Swing final : public engine::Component {
public:
    static constexpr int callOrder = 100;  // after the body has moved

    float length = 13;                  // inches
    engine::vec3 along{0, -1, -0.15f};  // at rest
    float damping = 6;                  // how much of its speed it loses in a second
    void Fields(engine::FieldList&) override;
    void OnEnable() override { isHanging_ = false; }
    void OnLateUpdate() override;

private:
    bool isHanging_ = false;
    engine::vec3 tip_{0}, velocity_{0};  // in the world
};

}  // namespace Durazi
