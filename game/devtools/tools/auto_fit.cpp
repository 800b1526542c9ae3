/*
 * Resizes a node in each late update so that its turned bounding box covers or fits its parent, as
 * fitMode asks.
 */
#include "game/devtools/tools/auto_fit.h"

template struct engine::Registered<Lumora::AutoFit>;

namespace Lumora {

using engine::vec2, engine::vec3;

// The other two corners are these two negated, so their absolute values add nothing: 200x100
// turned by 90 degrees gives 100x200.
static vec2 GetBoundingBoxSize(const engine::Node& node) {
    const vec2 half = node.Area().Size() / 2.f;
    const engine::quat turn = node.WorldRotation();
    return 2.f * glm::max(glm::abs(vec2(turn * vec3(half, 0))), glm::abs(vec2(turn * vec3(half.x, -half.y, 0))));
}

void AutoFit::OnLateUpdate() {
    engine::Node& node = GetNode();
    const vec2 size = node.Area().Size();
    // An empty area would make the division below divide by zero.
    if (size.x == 0 || size.y == 0) return;
    const vec2 scale = node.Parent()->Area().Size() / GetBoundingBoxSize(node);
    const float fitted = fitMode == FitMode::FitWidth ? scale.x
                         : fitMode == FitMode::Expand ? std::max(scale.x, scale.y)
                         : fitMode == FitMode::Shrink ? std::min(scale.x, scale.y)
                                                      : scale.y;
    node.SetOffsets(node.OffsetMin() * fitted, node.OffsetMax() * fitted);
}

}  // namespace Lumora
