#include "engine/graphics/reflection.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/graphics/device.h"

template struct engine::Registered<engine::Reflection>;

namespace engine {

void Reflection::Fields(FieldList& f) {
    FIELDS(f, source, color, sortingOrder);
}
void Reflection::Draw(DrawList& list) {
    if (!Quality().effects) return;
    const float height = GetNode().WorldPosition().y;
    const mat4 mirror = glm::scale(glm::translate(mat4(1), {0, 2 * height, 0}), {1, -1, 1});
    const size_t first = list.items.size();
    for (Renderer* renderer : source->GetInTree<Renderer>())
        if (renderer->IsActiveAndEnabled()) renderer->Draw(list);
    for (size_t i = first; i < list.items.size(); ++i) {
        Item& item = list.items[i];
        item.place = mirror * item.place;
        item.layer = LayerMask(1) << GetNode().layer;
        item.order = sortingOrder;
        item.tint = item.tint * ToColor32(color);
    }
}

}  // namespace engine
