// A player's place and distance from the camera as a joystick.
#pragma once
#include "game/bodypose/body_pose_detection_manager.h"

namespace engine {
class Text;
}

namespace Lumora {

class DepthEstimationSceneManager final : public engine::Component {
public:
    enum class DepthPart { EyeToEye, NoseToChest, EyesToNose, ShoulderToShoulder };
    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void OnUpdate() override;

    engine::Ref<BodyPoseDetectionManager> bodyPoseDetectionManager;
    DepthPart depthPart = DepthPart::EyeToEye;  // the larger it looks, the nearer the player is
    int playerIndex = 0;
    double joystickMovementScalar = 1;
    float longSmoothing = 0.99f, shortSmoothing = 0.97f;  // what an average keeps at each detection
    engine::Ref<engine::Node> backCircle, frontCircle;    // the base, scaled to its size, and the knob
    engine::Ref<engine::Text> depthText;

private:
    struct Average {
        engine::vec2 value{0};
        float extra = 1;
        engine::vec2 Add(engine::vec2 position, float kept);  // corrected
    };
    void HandleBodyPoseDetection(const BodyPoseDetection& detection);
    engine::vec2 ComputePosition(const BodyPose& pose) const;
    void SetJoystickPosition(float x, float y);

    Average shortPosAvg_, longPosAvg_;
    engine::vec2 joystickCenter_{0}, joystickSize_{0};
};

}  // namespace Lumora
