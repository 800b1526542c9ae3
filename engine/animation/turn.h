// Turns its node steadily.
#pragma once
#include "engine/objects/scene.h"

namespace engine {

class Turn : public Component {
public:
    void Fields(FieldList&) override;
    void OnUpdate() override;
    vec3 speed{0};  // degrees a second around each axis
};

}  // namespace engine
