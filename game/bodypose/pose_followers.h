// What follows a player's body: motion nodes, a line through some of its points, an object on one of them.
#pragma once
#include "game/bodypose/body_pose_detection_manager.h"
#include "game/tracking/motion/motion_node.h"

namespace engine {
class LineRenderer;
}

namespace Lumora {

class MotionBodyNode final : public MotionNode {
public:
    void Fields(engine::FieldList&) override;
    BodyPose::NodeIndex nodeIndex = BodyPose::Nose;
};

// Fills motion nodes from the detections of one player. Its own node is active while that player is seen.
class BodyPoseFollower final : public engine::Component {
public:
    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void OnUpdate() override;

    engine::Ref<BodyPoseDetectionManager> bodyPoseDetectionManager;
    int poseIndex = 0;           // of the player
    float sampleTimeout = 0.5f;  // real seconds until a lost node is switched off
    std::vector<engine::Ref<MotionBodyNode>> poseNodes;
    std::vector<engine::Ref<MotionDerivedNode>> derivedNodes;
    NormalizedCoordinatesOrigin normalizedCoordinatesOrigin = NormalizedCoordinatesOrigin::CenterMid;

    std::vector<engine::Ref<MotionNode>> AllNodes() const;
    float PoseScale() const { return poseScale_; }  // 1: 36 inches of the player fill the frame's height
    // In pixels, from the middle of the frame's lower edge; y upwards. On the edge itself x is 0.
    static engine::vec3 GetFramePositionForPoseNode(engine::vec2 point, engine::vec2 frameSize);

private:
    void HandleDetection(const BodyPoseDetection& detection);

    std::map<BodyPose::NodeIndex, double> lastUpdateTimes_;  // real seconds
    float poseScale_ = 1;
};

namespace InGameBodyPoseUtils {

enum class PoseNodeType { Body, Hand };

struct BodyPoseLineCheckPoint {
    PoseNodeType type = PoseNodeType::Body;
    BodyPose::NodeIndex nodeIndex = BodyPose::Nose;  // of a body's point
    Handedness handedness = Handedness::Left;        // of a hand
    void Fields(engine::FieldList& f) { FIELDS(f, type, nodeIndex, handedness); }
};

// None: it is not seen.
std::optional<engine::vec2> GetNodePt(const BodyPose& pose, const BodyPoseLineCheckPoint& point);
std::optional<engine::vec3> GetNodePt3d(const BodyPose& pose, const BodyPoseLineCheckPoint& point);  // z is 0

}  // namespace InGameBodyPoseUtils

// A line through points of the body, up to the first one that is not seen.
class InGameBodyPoseLineFollower final : public engine::Component {
public:
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    engine::Ref<engine::Node> frameRectTransform;  // the rectangle that shows the camera's picture
    float zOffset = 0;
    bool useZ = false;
    engine::Ref<BodyPoseDetectionManager> bodyPoseDetectionManager;
    engine::Ref<engine::LineRenderer> lineRenderer;
    int playerIndex = 0;
    std::vector<InGameBodyPoseUtils::BodyPoseLineCheckPoint> checkPoints;

private:
    void HandleDetection(const BodyPoseDetection& detection);
};

// Puts its node on a point of the body, and hides it half a second after that was last seen.
class InGameBodyPoseNodeFollower final : public engine::Component {
public:
    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void OnUpdate() override;

    engine::Ref<engine::Node> frameRectTransform;
    float zOffset = 0;
    bool useZ = false;
    engine::Ref<BodyPoseDetectionManager> bodyPoseDetector;
    InGameBodyPoseUtils::BodyPoseLineCheckPoint point;
    int playerIndex = 0;
    bool hideOnStart = false;

private:
    void HandleDetection(const BodyPoseDetection& detection);

    std::optional<double> lastValidNodeTime_;  // real seconds
};

}  // namespace Lumora
