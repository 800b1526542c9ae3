// Lets the cameras of the lanes sway with the player.
#pragma once
#include "game/bodypose/body_pose_detection_manager.h"

namespace Durazi {

class SlashCameraSet;

class PlayerCameraController final : public engine::Component {
public:
    engine::Ref<engine::Node> refTransformForCameraOffset;  // a rectangle that stands for the camera's picture
    Lumora::BodyPose::NodeIndex nodeIndex = Lumora::BodyPose::Chest;
    engine::Ref<engine::Node> objectMovedWithCamera;
    float dampSmoothTime = 0.3f;  // seconds
    bool autoStart = false;
    float xBound = 5;  // metres to either side; 0: no bound

    void Initialize(engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager,
                    engine::Ref<SlashCameraSet> cameraSet, int playerIndex);
    void StartPlayerCameraConnection() { playerCameraConnected_ = true; }
    void StopPlayerCameraConnection() { playerCameraConnected_ = false; }
    void LockCameraFixedOffset(engine::vec3 offset);  // the cameras glide there, with each detection
    void MoveToLockedOffset() { MoveCamera(cameraLockOffset_); }

    void Fields(engine::FieldList&) override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void Subscribe();
    void HandleDetection(const Lumora::BodyPoseDetection& detection);
    void MoveCamera(engine::vec3 target);

    engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager_;
    engine::Ref<SlashCameraSet> cameraSet_;
    int playerIndex_ = 0;
    bool playerCameraConnected_ = false;
    engine::vec3 cameraLockOffset_{0}, smoothedOffset_{0}, dampVelocity_{0};
};

}  // namespace Durazi
