// The player on the stage: a dark body whose rim catches the light of the two hands.
#pragma once
#include "engine/graphics/renderer.h"

namespace Durazi {

using namespace engine;

class Figure : public Renderer {
public:
    void Fields(FieldList&) override;
    void Draw(DrawList&) override;

    struct Limb {  // a rounded piece between two joints
        vec3 from{0}, to{0};
        float startRadius = .1f, endRadius = .1f;
        vec4 color{1};  // alpha 0: shines by itself
        void Fields(FieldList& f) { FIELDS(f, from, to, startRadius, endRadius, color); }
    };
    std::vector<Limb> limbs;

private:
    Mesh mesh_;
};

}  // namespace Durazi
