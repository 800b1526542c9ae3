// Moves things in the scene by a point of the player's body: one node, or how far it is from another, through a chain
// of transformers into destinations. Designers put it together; no code is needed.
#pragma once
#include "game/tracking/motion/motion_node.h"
#include "game/tracking/motion/value_destinations.h"

namespace Lumora {

class MotionNodeController final : public engine::Component {
public:
    enum class PositionMode { AbsoluteToFrame, RelativeToNode };

    MotionNodeController();
    void Fields(engine::FieldList&) override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnFixedUpdate() override;

    engine::Ref<MotionNode> node;
    CoordinatesType coordinatesType = CoordinatesType::Normalized;
    PositionMode positionMode = PositionMode::AbsoluteToFrame;
    engine::Ref<MotionNode> relativeNode;  // of RelativeToNode; where it was last seen counts
    UpdateMode updateMode = UpdateMode::FrameStep;
    ValueSmoother poseScaleSmoothing;
    bool poseScaleCompensation = false;  // an offset is told as if every player were as large
    std::vector<std::unique_ptr<ValueTransformer>> valueTransformers;  // at first one OneEuroFilterSmoothing
    bool applyDefaultWhenNotDetecting = false;
    engine::vec3 defaultValueWhenNotDetecting{0};
    std::vector<std::unique_ptr<ValueDestination>> valueDestinations;
    bool enableExperimentalFeatures = false;
    engine::vec2 parallaxEffectCompensation{0.06f, 0};  // experimental, of RelativeToNode

    void UpdateValue();
    void ApplyValueToDestinations(engine::vec3 newValue);
    static std::string CreateDebugText(const std::string& title, std::optional<engine::vec3> value);

    // Of the last update.
    bool NodeDetected() const { return nodeDetected_; }
    const engine::vec3& Value() const { return value_; }                // what the destinations got
    const engine::vec3& LastPosition() const { return lastPosition_; }  // what the first transformer got
    float LastPoseScale() const { return lastPoseScale_; }
    const std::string& DebugText() const { return debugText_; }  // a line for each step

private:
    engine::vec3 InputPosition() const;
    void Trace(const std::string& title, const engine::vec3& position);

    bool nodeDetected_ = false;
    engine::vec3 value_{0}, lastPosition_{0};
    float lastPoseScale_ = 0;
    std::string debugText_;
};

}  // namespace Lumora
