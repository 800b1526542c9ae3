/*
 * Once per update in the chosen phase, takes a node's position, or its offset from a second node,
 * and runs it through the transformers in list order. The result goes to each enabled destination
 * and is kept as the last value. Every step adds a line to the debug text, which starts afresh
 * with each update.
 */
#include "game/tracking/motion/motion_node_controller.h"

#include "game/tracking/numeric.h"

template struct engine::Registered<Lumora::MotionNodeController>;

namespace Lumora {

using engine::vec2, engine::vec3;

// release hands the new object to the vector's unique_ptr, which becomes its owner.
MotionNodeController::MotionNodeController() {
    auto smoothing = engine::ClassOf<OneEuroFilterSmoothing>().Make();
    valueTransformers.emplace_back(static_cast<ValueTransformer*>(smoothing.release()));
}

void MotionNodeController::Fields(engine::FieldList& f) {
    FIELDS(f, Optional(node), coordinatesType, positionMode, Optional(relativeNode), updateMode, poseScaleSmoothing,
           poseScaleCompensation, valueTransformers, applyDefaultWhenNotDetecting, defaultValueWhenNotDetecting,
           valueDestinations, enableExperimentalFeatures, parallaxEffectCompensation);
}

void MotionNodeController::OnUpdate() {
    if (updateMode == UpdateMode::FrameStep) UpdateValue();
}
void MotionNodeController::OnLateUpdate() {
    if (updateMode == UpdateMode::LateFrameStep) UpdateValue();
}
void MotionNodeController::OnFixedUpdate() {
    if (updateMode == UpdateMode::FixedStep) UpdateValue();
}

vec3 MotionNodeController::InputPosition() const {
    const vec3& place = node->GetPosition(coordinatesType);
    if (positionMode == PositionMode::AbsoluteToFrame) return place;
    if (positionMode != PositionMode::RelativeToNode)
        throw std::out_of_range("positionMode: there is no mode " + std::to_string(int(positionMode)));
    const vec3& from = relativeNode->GetPosition(coordinatesType);
    // The correction takes a share of the sum of both positions off the offset, in x and y only.
    // With x at 0.5 and 0.1 and a compensation of 0.06, the offset 0.4 becomes 0.4 - 0.06 * 0.6 =
    // 0.364.
    const vec2 parallax = enableExperimentalFeatures ? parallaxEffectCompensation : vec2(0);
    return place - from - vec3(parallax * vec2(place + from), 0);
}

void MotionNodeController::UpdateValue() {
    debugText_.clear();
    if (!node) return;
    nodeDetected_ = node->GetNode().IsActiveInHierarchy();
    if (!nodeDetected_) {
        debugText_ = CreateDebugText("Node is not active", {});
        // The default goes straight to the destinations, past the transformers. Without it they
        // and the last value stay as they were.
        if (applyDefaultWhenNotDetecting) ApplyValueToDestinations(defaultValueWhenNotDetecting);
        return;
    }

    vec3 position = InputPosition();
    lastPoseScale_ = poseScaleSmoothing.Compute(lastPoseScale_, node->poseScale, updateMode);
    Trace("Raw input", position);
    if (positionMode == PositionMode::RelativeToNode && poseScaleCompensation) {
        // Divides by the node's own scale, not the smoothed one that the transformers get, and
        // drops z. An offset of 0.2 at scale 0.5 becomes 0.4; a scale of 0 counts as 1.
        position = vec3(vec2(position) / (node->poseScale == 0 ? 1 : node->poseScale), 0);
        Trace("Pose Scale Compensated", position);
    }
    lastPosition_ = position;
    for (auto& transformer : valueTransformers) {
        if (!transformer || !transformer->enabled) continue;
        position = transformer->Transform(position, lastPoseScale_, updateMode);
        Trace(std::string(transformer->type->name), position);
    }
    ApplyValueToDestinations(position);
}

void MotionNodeController::ApplyValueToDestinations(vec3 newValue) {
    for (auto& destination : valueDestinations)
        if (destination && destination->enabled) destination->ApplyValue(newValue);
    value_ = newValue;
}

void MotionNodeController::Trace(const std::string& title, const vec3& position) {
    debugText_ += CreateDebugText(title, position);
}

std::string MotionNodeController::CreateDebugText(const std::string& title, std::optional<vec3> value) {
    auto column = [](std::string text) {
        // Pads to 30 characters but never cuts, so longer text pushes the next column right.
        // Without a value the first column is blank and titles still line up.
        text.resize(std::max<size_t>(text.size(), 30), ' ');
        return text;
    };
    return column(value ? BasicUtils::ToString(*value, 2) : "") + " " + column(title) + "\n";
}

}  // namespace Lumora
