// What can be seen of a player in place of the avatar, or beside it: a figure of lines, points beyond the wrists, a
// smooth line through points of the body.
#pragma once
#include "game/bodypose/pose_controls.h"
#include "game/bodypose/pose_post_processors.h"

namespace engine {
class SplineRenderer;
}

namespace Durazi {

enum class GameModeType;

// On an avatar.
class StickManController final : public engine::Component {
public:
    struct Anchors {  // where the lines go
        engine::Ref<engine::Node> nose, leftWrist, leftShoulder, leftElbow, leftThigh, rightWrist, rightShoulder,
            rightElbow, rightThigh;
        void Fields(engine::FieldList& f) {
            FIELDS(f, nose, leftWrist, leftShoulder, leftElbow, leftThigh, rightWrist, rightShoulder, rightElbow,
                   rightThigh);
        }
    };
    engine::Ref<engine::LineRenderer> leftForearmLine, leftArmLine, rightForearmLine, rightArmLine, shoulderLine,
        leftBodyLine, rightBodyLine, headLine;
    Anchors forGameplay, forPreview;

    void InitializeForGameplay(GameModeType gameModeType, int stickFigureConfig);
    void InitializeForPreview(GameModeType gameModeType, const engine::Property<int>* stickFigureConfig);
    void UpdateStickFigureConfig(int stickFigureConfig);

    void Fields(engine::FieldList&) override;
    void OnLateUpdate() override;

private:
    bool isInGameplay_ = false;
    GameModeType gameModeType_{};
};

// Puts its node on a hand, for which nobody has a point.
class HandNodePositionController final : public engine::Component {
public:
    engine::Ref<engine::Node> elbowNode, wristNode;
    float extendRate = 1.3f;  // 1 at the wrist; above it beyond the wrist
    void Fields(engine::FieldList&) override;
    void OnLateUpdate() override;
};

struct PoseSplineNodeConfig {
    PoseComposedPoint composedPoint;
    engine::vec4 color{1};
    float size = 1;
    void Fields(engine::FieldList& f) { FIELDS(f, composedPoint, color, size); }
};

class PoseSplineConnector final : public Lumora::PlayerControlCore {
public:
    std::vector<PoseSplineNodeConfig> nodeConfigs;  // along the line
    engine::Ref<engine::SplineRenderer> spline;
    void Fields(engine::FieldList&) override;

private:
    bool UpdateOnPoseDetection(const Lumora::BodyPoseDetection& detection) override;
};

}  // namespace Durazi
