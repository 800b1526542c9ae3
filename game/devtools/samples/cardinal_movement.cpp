#include "game/devtools/samples/cardinal_movement.h"

#include "engine/base/log.h"
#include "engine/ui/text.h"
#include "game/bodypose/pose_followers.h"
#include "game/tracking/motion/motion_node_controller.h"
#include "game/ui/widgets/dropdown.h"

template struct engine::Registered<Lumora::PoseMovementHandler>;

namespace Lumora {

using engine::vec2;
using enum MeasurementDirection;

// ---- directions

std::vector<MeasurementDirection> MeasurementDirectionExtensions::BrokenDownDirections(
    MeasurementDirection measurementDirection) {
    switch (measurementDirection) {
        case UpOnly:
        case DownOnly:
        case LeftOnly:
        case RightOnly:
            return {measurementDirection};
        case Horizontal:
            return {LeftOnly, RightOnly};
        case Vertical:
            return {UpOnly, DownOnly};
    }
    throw std::out_of_range("measurementDirection: there is no direction " + std::to_string(int(measurementDirection)));
}
bool MeasurementDirectionExtensions::IsHorizontal(MeasurementDirection direction) {
    return direction == LeftOnly || direction == RightOnly || direction == Horizontal;
}
bool MeasurementDirectionExtensions::IsPositiveDirection(MeasurementDirection direction) {
    return direction == DownOnly || direction == RightOnly;
}
using namespace MeasurementDirectionExtensions;

// ---- two points that part

RelativePoseDistanceCalculator::RelativePoseDistanceCalculator(MeasurementDirection measurementDirection,
                                                               float horizontalDistanceRatio,
                                                               float verticalDistanceRatio)
    : isHorizontal_(IsHorizontal(measurementDirection)),
      distanceRatio_(isHorizontal_ ? horizontalDistanceRatio : verticalDistanceRatio) {}

void RelativePoseDistanceCalculator::CalculateDistanceBetweenPoseNodes(const PoseNode& mainNode,
                                                                       const PoseNode& relativeNode,
                                                                       double pixelsPerInch,
                                                                       float estimatedHeightInInch) {
    const vec2 way = mainNode.ToVector2() - relativeNode.ToVector2();
    const double gap = double(std::abs(isHorizontal_ ? way.x : way.y)) / pixelsPerInch;
    if (gap < double(distanceRatio_ * estimatedHeightInInch)) {
        state_ = DistanceState::InsideRange;
    } else if (state_ == DistanceState::InsideRange) {
        state_ = DistanceState::OutsideRange;
        emitEvent.Raise();
    }
}

// ---- one point that moves

RollingPoseDistanceCalculator::RollingPoseDistanceCalculator(MeasurementDirection singleDirection, double rollingWindow,
                                                             float horizontalDistanceRatio, float verticalDistanceRatio)
    : singleDirection_(singleDirection),
      distanceRatio_(IsHorizontal(singleDirection) ? horizontalDistanceRatio : verticalDistanceRatio),
      poseHistory_(rollingWindow),
      eventPosHistory_(rollingWindow) {}

double RollingPoseDistanceCalculator::Along(vec2 place) const {
    const float along = IsHorizontal(singleDirection_) ? place.x : place.y;
    return double(IsPositiveDirection(singleDirection_) ? along : -along);
}

void RollingPoseDistanceCalculator::HandlePoseFrame(const PoseNode& node, double pixelsPerInch,
                                                    float estimatedHeightInInch, double frameTime) {
    poseHistory_.UpdateCurrentFrameTime(frameTime);
    if (poseHistory_.ItemsFromNewToOld().empty())
        poseHistory_.Add(node, frameTime);
    else
        HandlePoseFrameForSingleDirectionalMovement(node, pixelsPerInch, estimatedHeightInInch, frameTime);
}

void RollingPoseDistanceCalculator::HandlePoseFrameForSingleDirectionalMovement(const PoseNode& node,
                                                                                double pixelsPerInch,
                                                                                float estimatedHeightInInch,
                                                                                double currFrameTime) {
    constexpr double fastest = 1.5;  // heights of the body in a second: the camera has mistaken something else for it
    const auto& [begin, beginTime] = poseHistory_.ItemsFromNewToOld().front();
    const double way = Along(node.ToVector2()) - Along(begin.ToVector2()), inches = std::abs(way) / pixelsPerInch;
    if (inches > double(estimatedHeightInInch) * fastest * (currFrameTime - beginTime)) return;
    if (way < 0)
        poseHistory_.Add(node, currFrameTime);
    else
        EmitEventForPoseNodeMovementIfNeeded(node, inches, estimatedHeightInInch, currFrameTime, pixelsPerInch);
}

void RollingPoseDistanceCalculator::EmitEventForPoseNodeMovementIfNeeded(const PoseNode& node, double displacement,
                                                                         float estimatedHeightInInch, double frameTime,
                                                                         double pixelsPerInch) {
    const double wanted = double(distanceRatio_ * estimatedHeightInInch);
    if (displacement < wanted) return;
    eventPosHistory_.UpdateCurrentFrameTime(frameTime);
    // One long stroke counts once.
    const auto& events = eventPosHistory_.ItemsFromNewToOld();
    if (!events.empty() && Along(node.ToVector2()) > Along(events.front().item) + wanted * pixelsPerInch) return;
    emitEvent.Raise();
    eventPosHistory_.Add(node.ToVector2(), frameTime);
    poseHistory_.Clear();
    poseHistory_.Add(node, frameTime);
}

// ---- a player

CardinalPoseMovementDetector::CardinalPoseMovementDetector(const Parameters& parameters) : param_(parameters) {
    const auto& p = param_;
    if (p.isRelativeDistance) {
        relativeDistanceCalculator_ = std::make_unique<RelativePoseDistanceCalculator>(
            p.measurementDirection, p.horizontalDistance, p.verticalDistance);
        relativeDistanceCalculator_->emitEvent.Add(*this, [this] { emitEvent.Raise(true); });
    } else {
        for (MeasurementDirection direction : BrokenDownDirections(p.measurementDirection)) {
            auto& calculator = calculators_.emplace_back(std::make_unique<RollingPoseDistanceCalculator>(
                direction, double(p.timeWindow), p.horizontalDistance, p.verticalDistance));
            calculator->emitEvent.Add(*this, [this] { emitEvent.Raise(true); });
        }
    }
    p.detectionManager->captureBodyPoseDetection.Add(
        *this, [this](const BodyPoseDetectionPointer& detection) { HandleDetection(*detection); });
}

void CardinalPoseMovementDetector::Reset() {
    for (auto& calculator : calculators_) calculator->Reset();
}

void CardinalPoseMovementDetector::HandleDetection(const BodyPoseDetection& detection) {
    const PlayerPose* player = detection.GetPlayerPose(param_.playerIndex);
    if (!player) return;
    const BodyPose& pose = player->bodyPose;
    const double pixelsPerInch = double(pose.PixelsPerInch());
    constexpr double leastHeight = 36;  // inches that the picture has to show
    if (pixelsPerInch > double(detection.frameSize.y) / leastHeight) return emitEvent.Raise(false);

    const PoseNode& main = pose.GetNode(param_.mainPoseNode);
    if (!main.isDetected) return;
    if (estimatedHeightInInch_ <= 0)
        return CalculateEstimateHeightForPlayer(pose, estimatedHeightInInch_, estimatedHeightWithKnee_);
    if (relativeDistanceCalculator_) {
        const PoseNode& relative = pose.GetNode(param_.relativePoseNode);
        if (relative.isDetected)
            relativeDistanceCalculator_->CalculateDistanceBetweenPoseNodes(main, relative, pixelsPerInch,
                                                                           estimatedHeightInInch_);
    }
    for (auto& calculator : calculators_)
        calculator->HandlePoseFrame(main, pixelsPerInch, estimatedHeightInInch_, player->frameTime);
}

void CardinalPoseMovementDetector::CalculateEstimateHeightForPlayer(const BodyPose& pose, float& estimatedHeightInInch,
                                                                    bool& estimatedHeightWithKnee) {
    constexpr float minHeight = 30, maxHeight = 80;                // inches
    constexpr float noseKneeRatio = 0.65f, noseChestRatio = 0.1f;  // shares of the height
    constexpr float mostAside = 15;                                // pixels
    const PoseNode &nose = pose.GetNode(BodyPose::Nose), &chest = pose.GetNode(BodyPose::Chest);
    if (estimatedHeightWithKnee || !nose.isDetected || std::abs(nose.x - chest.x) > mostAside) return;
    auto estimate = [&](float y, float ratio, const char* message) {
        const float height = (y - nose.y) / ratio / pose.PixelsPerInch();
        engine::LogInfo(message, height);
        const bool isLikely = height >= minHeight && height <= maxHeight;
        if (isLikely) estimatedHeightInInch = height;
        return isLikely;
    };
    if (chest.isDetected) estimate(chest.y, noseChestRatio, "Estimated height (nose-chest) = {0}");
    const auto [left, right] = pose.KneeList();
    if (left.isDetected && right.isDetected)
        estimatedHeightWithKnee = estimate((left.y + right.y) / 2, noseKneeRatio, "Estimated height (nose-knee) = {0}");
}

// ---- the page

void PoseMovementHandler::Fields(engine::FieldList& f) {
    FIELDS(f, indicator, poseDropdownMenu, movementDetectionParam, poseFollower, counterLabel, distanceWarningLabel);
}

void PoseMovementHandler::OnStart() {
    movementDetector_ = std::make_unique<CardinalPoseMovementDetector>(movementDetectionParam);
    movementDetector_->emitEvent.Add(*this, [this](bool isValid) { HandlePoseMovementResult(isValid); });
    const auto& nodes = poseFollower->poseNodes;
    std::vector<std::string> names;
    for (auto& node : nodes) names.emplace_back(engine::EnumName(node->nodeIndex));
    poseDropdownMenu->SetOptions(std::move(names));
    poseDropdownMenu->ValueChangedByUser.Add(*this, [this](int index) { ChangePoseNode(index); });

    const auto chosen =
        std::ranges::find(nodes, movementDetectionParam.mainPoseNode, [](auto& node) { return node->nodeIndex; });
    if (chosen == nodes.end()) return;
    poseDropdownMenu->SetValue(int(chosen - nodes.begin()));
    ChangePoseNode(poseDropdownMenu->value);
}

void PoseMovementHandler::ChangePoseNode(int index) {
    const engine::Ref<MotionBodyNode>& node = poseFollower->poseNodes.at(size_t(index));
    indicator->node = node;
    count_ = 0;
    counterLabel->text = "0";
    movementDetectionParam.mainPoseNode = node->nodeIndex;
    movementDetector_->Reset();
}

void PoseMovementHandler::HandlePoseMovementResult(bool isValidDistance) {
    distanceWarningLabel->GetNode().SetActive(!isValidDistance);
    if (isValidDistance) counterLabel->text = std::to_string(++count_);
}

}  // namespace Lumora
