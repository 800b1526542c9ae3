#include "game/ui/shapes/material_modifier.h"

template struct engine::Registered<Durazi::RenderQueueModifier>;

namespace Durazi {

void RenderQueueModifier::Fields(engine::FieldList& f) {
    FIELDS(f, spec);
}
void RenderQueueModifier::ApplyModifications(const RenderQueueSpecification& to, engine::Material& copy) const {
    copy.queue = to.queueNumber;
}

}  // namespace Durazi
