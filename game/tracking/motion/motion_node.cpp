/*
 * Places nodes that are computed from other nodes, and turns frame points into normalised
 * coordinates. TriggerUpdatePosition goes down through inputs that are derived themselves;
 * UpdatePosition then sets the world position, the coordinates listed in `positions` and the pose
 * scale. A node without the inputs it needs is switched off and keeps its last values.
 */
#include "game/tracking/motion/motion_node.h"

#include "engine/base/scoped_flag.h"

template struct engine::Registered<Lumora::MotionNode>;
template struct engine::Registered<Lumora::MotionExtensionNode>;
template struct engine::Registered<Lumora::MotionWeightedNode>;

namespace Lumora {

using engine::Ref, engine::vec2, engine::vec3;

// ---- Normalised coordinates ----

// Left, middle and right come in turn; so do, in steps of three, top, middle and bottom.
vec2 NormalizedCoordinatesOriginMethods::Remap(NormalizedCoordinatesOrigin origin, vec2 point, vec2 frameSize,
                                               bool aspectNormalized) {
    // An unknown origin gives zero here, while Bounds throws.
    if (size_t(origin) > size_t(NormalizedCoordinatesOrigin::BottomRight)) return vec2(0);
    const vec2 n = point / frameSize;
    // From the middle, y grows upwards; from the top, downwards. (480, 270) in 1920 x 1080 is
    // (0.25, 0.25) from the top left, (-0.25, 0.25) from the middle and (0.75, 0.75) from the
    // bottom right.
    const float x[]{n.x, n.x - 0.5f, 1 - n.x}, y[]{n.y, 0.5f - n.y, 1 - n.y};
    // Scales x alone, so that both axes are measured in frame heights: 0.25 becomes 0.444 at 1920
    // x 1080.
    const float scaleX = aspectNormalized ? frameSize.x / frameSize.y : 1;
    return {x[size_t(origin) % 3] * scaleX, y[size_t(origin) / 3]};
}

NormalizedBounds NormalizedCoordinatesOriginMethods::Bounds(NormalizedCoordinatesOrigin origin) {
    if (size_t(origin) > size_t(NormalizedCoordinatesOrigin::BottomRight))
        throw std::out_of_range("origin: there is no origin " + std::to_string(int(origin)));
    const bool middleX = size_t(origin) % 3 == 1, middleY = size_t(origin) / 3 == 1;
    const vec3 min(middleX ? -0.5f : 0, middleY ? -0.5f : 0, 0);
    // Fits points inside the frame without aspect scaling. A middle axis runs from -0.5 to 0.5,
    // and depth is flat as soon as one axis is centred.
    return {min, min + vec3(1, 1, middleX || middleY ? 0 : 1)};
}

// ---- Nodes ----

const vec3& MotionNode::GetPosition(CoordinatesType coordinatesType) const {
    switch (coordinatesType) {
        case CoordinatesType::Frame:
            return framePosition;
        case CoordinatesType::Normalized:
            return normalizedPosition;
        case CoordinatesType::AspectNormalized:
            return aspectNormalizedPosition;
    }
    throw std::out_of_range("coordinatesType: there is no type " + std::to_string(int(coordinatesType)));
}

void MotionDerivedNode::TriggerUpdatePosition() {
    // Without this, a cycle would recurse without end; a node met again keeps the position it has.
    if (updating_) return;  // nodes that depend on each other
    const engine::ScopedFlag updating(updating_);
    for (const Ref<MotionNode>& node : DependentNodes()) {
        if (auto* derived = dynamic_cast<MotionDerivedNode*>(node.Get())) derived->TriggerUpdatePosition();
        UpdatePosition();
    }
}

void MotionExtensionNode::Fields(engine::FieldList& f) {
    FIELDS(f, firstNode, secondNode, ratio);
}

void MotionExtensionNode::UpdatePosition() {
    const bool isActive = firstNode->GetNode().IsActive() && secondNode->GetNode().IsActive();
    GetNode().SetActive(isActive);
    if (!isActive) return;
    auto compute = [this](const vec3& first, const vec3& second) { return vec3(Compute(first, second), 0); };
    GetNode().SetWorldPosition(compute(firstNode->GetNode().WorldPosition(), secondNode->GetNode().WorldPosition()));
    // The same formula serves each kind of coordinates, through pointers to members; z becomes 0.
    for (auto position : positions) this->*position = compute((*firstNode).*position, (*secondNode).*position);
    poseScale = (firstNode->poseScale + secondNode->poseScale) / 2;
}

void MotionWeightedNode::Fields(engine::FieldList& f) {
    FIELDS(f, nodeConfigs);
}

std::vector<MotionWeightedNode::NodeConfig> MotionWeightedNode::AvailableNodes() const {
    std::vector<NodeConfig> available;
    for (const NodeConfig& config : nodeConfigs)
        if (config.node->GetNode().IsActiveInHierarchy()) available.push_back(config);
    return available;
}

vec3 MotionWeightedNode::NodeAvgPosition() const {
    const std::vector<NodeConfig> available = AvailableNodes();
    vec3 sum(0);
    for (const NodeConfig& config : available) sum += config.node->GetNode().WorldPosition();
    // Ignores the weights. Without an available node this is 0 / 0, which gives NaN.
    return sum / float(available.size());
}

std::vector<Ref<MotionNode>> MotionWeightedNode::DependentNodes() const {
    std::vector<Ref<MotionNode>> nodes;
    // Inactive nodes are included: a derived one may switch itself on again when it is updated.
    for (const NodeConfig& config : nodeConfigs) nodes.push_back(config.node);
    return nodes;
}

void MotionWeightedNode::UpdatePosition() {
    const std::vector<NodeConfig> available = AvailableNodes();
    float weights = 0;
    for (const NodeConfig& config : available) weights += float(config.weight);
    GetNode().SetActive(weights != 0);
    if (weights == 0) return;

    vec3 place(0);
    poseScale = 0;
    // Cleared because the loop adds to them.
    for (auto position : positions) this->*position = vec3(0);
    for (const NodeConfig& config : available) {
        // Divides by the available weights alone, so the shares add up to 1. Weights 1 and 3 with
        // x at 0 and 8 give 6; without the second node, the first gets the whole share.
        const float share = float(config.weight) / weights;
        place += config.node->GetNode().WorldPosition() * share;
        for (auto position : positions) this->*position += vec3(vec2((*config.node).*position) * share, 0);
        // A plain mean, without the weights.
        poseScale += config.node->poseScale / float(available.size());
    }
    GetNode().SetWorldPosition(place);
}

}  // namespace Lumora
