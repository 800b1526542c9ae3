// What the focus looks like: white ground, and a ring that two hands hold.
#pragma once
#include "engine/ui/canvas.h"

namespace engine {
class Shape;
}

namespace Durazi {

// Fits the look to the element around it, whatever its size and corners, and lets the hands close in while the canvas
// group on its own node fades in.
class FocusLook final : public engine::Component {
public:
    void Fields(engine::FieldList&) override;
    void OnLateUpdate() override;

    engine::Ref<engine::Shape> ground, halo, ring;
    engine::Ref<engine::Node> left, right;
};

}  // namespace Durazi
