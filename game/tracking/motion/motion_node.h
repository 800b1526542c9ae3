// Motion nodes: tracked points of the player's body, in the spaces that scenes want them in, and points that are
// worked out from others. The body layer fills them after each detection. A node is detected while it is active.
#pragma once
#include "engine/objects/scene.h"

namespace Lumora {

enum class CoordinatesType { Frame, Normalized, AspectNormalized };

// Where normalised coordinates begin. From the top they count downwards, from the right to the left.
enum class NormalizedCoordinatesOrigin {
    TopLeft,
    TopMid,
    TopRight,
    CenterLeft,
    CenterMid,
    CenterRight,
    BottomLeft,
    BottomMid,
    BottomRight
};

struct NormalizedBounds {
    engine::vec3 min{0}, max{0};
};

namespace NormalizedCoordinatesOriginMethods {
// `point` and `frameSize` are in pixels, y down. `aspectNormalized`: x is then told in heights of the frame too.
engine::vec2 Remap(NormalizedCoordinatesOrigin origin, engine::vec2 point, engine::vec2 frameSize,
                   bool aspectNormalized);
NormalizedBounds Bounds(NormalizedCoordinatesOrigin origin);  // of what Remap answers for points in the frame
}  // namespace NormalizedCoordinatesOriginMethods

class MotionNode : public engine::Component {
public:
    engine::vec3 normalizedPosition{0};
    engine::vec3 centerMidNormalizedPosition{0};
    engine::vec3 aspectNormalizedPosition{0};
    engine::vec3 framePosition{0};  // in units of the scene
    engine::vec2 orientationVector{0};
    float poseScale = 0;  // how large the player appears; 1: as a reference person who fills the frame

    const engine::vec3& GetPosition(CoordinatesType coordinatesType) const;

protected:
    static constexpr engine::vec3 MotionNode::* positions[] = {
        &MotionNode::normalizedPosition, &MotionNode::centerMidNormalizedPosition,
        &MotionNode::aspectNormalizedPosition, &MotionNode::framePosition};
};

class MotionDerivedNode : public MotionNode {
public:
    void TriggerUpdatePosition();  // after the derived ones among those that it depends on

protected:
    virtual std::vector<engine::Ref<MotionNode>> DependentNodes() const = 0;
    virtual void UpdatePosition() = 0;

private:
    bool updating_ = false;
};

// On the line through two nodes.
class MotionExtensionNode final : public MotionDerivedNode {
public:
    void Fields(engine::FieldList&) override;
    engine::Ref<MotionNode> firstNode, secondNode;
    float ratio = 1;  // 0: at the first node, 1: at the second, above 1: beyond it

    engine::vec2 Compute(engine::vec2 firstPos, engine::vec2 secondPos) const {
        return firstPos + (secondPos - firstPos) * ratio;
    }

private:
    std::vector<engine::Ref<MotionNode>> DependentNodes() const override { return {firstNode, secondNode}; }
    void UpdatePosition() override;
};

// In the weighted middle of those of its nodes that are detected.
class MotionWeightedNode final : public MotionDerivedNode {
public:
    struct NodeConfig {
        engine::Ref<MotionNode> node;
        double weight = 0;
        void Fields(engine::FieldList& f) { FIELDS(f, node, weight); }
    };
    void Fields(engine::FieldList&) override;
    std::vector<NodeConfig> nodeConfigs;

    std::vector<NodeConfig> AvailableNodes() const;
    bool AllNodesAvailable() const { return AvailableNodes().size() == nodeConfigs.size(); }
    engine::vec3 NodeAvgPosition() const;  // without weights; at least one must be available

private:
    std::vector<engine::Ref<MotionNode>> DependentNodes() const override;
    void UpdatePosition() override;
};

}  // namespace Lumora
