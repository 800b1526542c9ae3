// Counts how often one point of a body moves up, down, left or right, such as a wrist that is raised or a step aside.
// Distances are told as shares of the player's height, so that large and small people have to do the same.
#pragma once
#include "game/bodypose/body_pose_detection_manager.h"
#include "game/tracking/motion/histories.h"

namespace engine {
class Text;
}
namespace Durazi {
class Dropdown;
}

namespace Lumora {

class BodyPoseFollower;
class MotionNodeController;

enum class MeasurementDirection { UpOnly, DownOnly, LeftOnly, RightOnly, Horizontal, Vertical };

namespace MeasurementDirectionExtensions {

std::vector<MeasurementDirection> BrokenDownDirections(MeasurementDirection measurementDirection);
bool IsHorizontal(MeasurementDirection direction);
bool IsPositiveDirection(MeasurementDirection direction);  // coordinates grow that way: y counts downwards

}  // namespace MeasurementDirectionExtensions

// Tells when two points of a body part, once they have been near each other.
class RelativePoseDistanceCalculator {
public:
    enum class DistanceState { NotReady, InsideRange, OutsideRange };
    RelativePoseDistanceCalculator(MeasurementDirection measurementDirection, float horizontalDistanceRatio,
                                   float verticalDistanceRatio);
    void CalculateDistanceBetweenPoseNodes(const PoseNode& mainNode, const PoseNode& relativeNode, double pixelsPerInch,
                                           float estimatedHeightInInch);
    engine::Event<> emitEvent;

private:
    DistanceState state_ = DistanceState::NotReady;
    bool isHorizontal_;
    float distanceRatio_;
};

// Tells when a point moves far enough from where it has last turned round, within the rolling window.
class RollingPoseDistanceCalculator {
public:
    RollingPoseDistanceCalculator(MeasurementDirection singleDirection, double rollingWindow,
                                  float horizontalDistanceRatio, float verticalDistanceRatio);
    void HandlePoseFrame(const PoseNode& node, double pixelsPerInch, float estimatedHeightInInch, double frameTime);
    void Reset() { poseHistory_.Clear(); }
    engine::Event<> emitEvent;

private:
    void HandlePoseFrameForSingleDirectionalMovement(const PoseNode& node, double pixelsPerInch,
                                                     float estimatedHeightInInch, double currFrameTime);
    void EmitEventForPoseNodeMovementIfNeeded(const PoseNode& node, double displacement, float estimatedHeightInInch,
                                              double frameTime, double pixelsPerInch);
    double Along(engine::vec2 place) const;  // grows in the measured direction

    MeasurementDirection singleDirection_;
    float distanceRatio_;
    History<PoseNode> poseHistory_;  // the newest item: where the movement began
    History<engine::vec2> eventPosHistory_;
};

class CardinalPoseMovementDetector : public engine::Owner {
public:
    struct Parameters {
        engine::Ref<BodyPoseDetectionManager> detectionManager;
        MeasurementDirection measurementDirection = MeasurementDirection::UpOnly;
        int playerIndex = 0;
        float timeWindow = 0.3f;                                   // seconds
        float horizontalDistance = 0.1f, verticalDistance = 0.1f;  // shares of the player's height
        BodyPose::NodeIndex mainPoseNode = BodyPose::Nose;
        bool isRelativeDistance = false;  // of the main node from the relative one
        BodyPose::NodeIndex relativePoseNode = BodyPose::Nose;
        void Fields(engine::FieldList& f) {
            FIELDS(f, detectionManager, measurementDirection, playerIndex, timeWindow, horizontalDistance,
                   verticalDistance, mainPoseNode, isRelativeDistance, relativePoseNode);
        }
    };
    explicit CardinalPoseMovementDetector(const Parameters& parameters);  // whose owner may change the main node
    void Reset();
    engine::Event<bool> emitEvent;  // true: a movement; false: the player is too close to the camera

    static void CalculateEstimateHeightForPlayer(const BodyPose& pose, float& estimatedHeightInInch,
                                                 bool& estimatedHeightWithKnee);

private:
    void HandleDetection(const BodyPoseDetection& detection);

    const Parameters& param_;
    bool estimatedHeightWithKnee_ = false;
    float estimatedHeightInInch_ = 0;  // 0: not known yet
    std::vector<std::unique_ptr<RollingPoseDistanceCalculator>> calculators_;
    std::unique_ptr<RelativePoseDistanceCalculator> relativeDistanceCalculator_;
};

// The page of the sample: which point counts, how often it has moved, and a warning.
class PoseMovementHandler final : public engine::Component {
public:
    void Fields(engine::FieldList&) override;
    void OnStart() override;

    engine::Ref<MotionNodeController> indicator;  // marks the chosen point
    engine::Ref<Durazi::Dropdown> poseDropdownMenu;
    CardinalPoseMovementDetector::Parameters movementDetectionParam;
    engine::Ref<BodyPoseFollower> poseFollower;  // its nodes are the choice
    engine::Ref<engine::Text> counterLabel, distanceWarningLabel;

private:
    void ChangePoseNode(int index);
    void HandlePoseMovementResult(bool isValidDistance);

    std::unique_ptr<CardinalPoseMovementDetector> movementDetector_;
    int count_ = 0;
};

}  // namespace Lumora
