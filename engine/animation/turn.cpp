#include "engine/animation/turn.h"

template struct engine::Registered<engine::Turn>;

namespace engine {

void Turn::Fields(FieldList& f) {
    FIELDS(f, speed);
}

void Turn::OnUpdate() {
    GetNode().rotation += speed * float(Frames().Delta());
}

}  // namespace engine
