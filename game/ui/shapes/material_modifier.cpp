#include "game/ui/shapes/material_modifier.h"

template struct engine::Registered<Durazi::RenderQueueModifier>;

namespace Durazi {

void RenderQueueModifier::Fields(engine::FieldList& f) {
    FIELDS(f, spec);
}
void RenderQueueModifier::ApplyModifications(const RenderQueueSpecification& to, engine::Material& copy) const {
    constexpr int lowest = 2500;  // what comes before is solid, and would hide all that lies behind its corners
    copy.queue = std::max(to.queueNumber, lowest);
}

}  // namespace Durazi
