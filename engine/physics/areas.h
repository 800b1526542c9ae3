// Areas that notice what moves through them. Flat: only the world's x and y count.
#pragma once
#include <array>

#include "engine/objects/scene.h"

class b2Body;

namespace engine {

// A form that moves, turns and grows with its node. Areas tell colliders apart by the tag of their node.
class Collider : public Component {
public:
    enum class Form { Circle, Box, Edge };
    Form form = Form::Circle;
    float radius = .5f;                // of the circle
    vec2 size{1};                      // of the box
    vec2 edgeStart{0}, edgeEnd{1, 0};  // in the node's space

    void Fields(FieldList&) override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class AreaWorld;
    b2Body* body_ = nullptr;
    mat4 place_{0};  // where the body was put last
    Form placedForm_ = Form::Circle;
    std::array<float, 7> placedSizes_{};
};

// Areas don't notice each other.
class Area final : public Collider {
public:
    Event<Collider&> Inside;  // in each fixed step, from the one in which the collider enters
    Event<Collider&> Left;    // also when the collider or the area is switched off or destroyed
};

}  // namespace engine
