// Makes an avatar copy the player's pose.
#pragma once
#include "game/bodypose/pose_controls.h"
#include "game/core/geometry.h"
#include "game/tracking/motion/histories.h"

namespace Durazi {

class BipedIKSolver;

// Sets targets in the plane of the camera's picture, for the solver to bring the body there.
class Avatar3dController final : public Lumora::PlayerControlCore {
public:
    static constexpr float refWingspanInInches = 55;

    struct Config {
        bool useMirroredDetection = false;  // the avatar turns its back to the player
        bool useFlyingPose = false;         // the legs keep the animation's stance
        float thighRotationAngle = 0;       // degrees by which the hips come out from below the shoulders
        float fixedWingspan = 0;            // metres
        bool useFixedWingspan = false;      // however near the player is
        float lowered = 0;                  // metres
    };

    engine::Ref<engine::Node> characterRoot, avatarModel;
    engine::Ref<BipedIKSolver> presetBipedIKSolver;
    float constantAvatarSizeBias = 1;
    float pixelPerInchTimeWindow = 1;  // seconds
    engine::Ref<engine::Node> noseTarget, leftWristTarget, rightWristTarget, leftElbowTarget, rightElbowTarget,
        leftShoulderTarget, rightShoulderTarget, leftThighTarget, rightThighTarget, leftFootTarget, rightFootTarget;
    float wristDepthInInches = 10, elbowDepthInInches = 3, shoulderDepthInInches = 0;

    void SetBipedIKSolver(engine::Ref<BipedIKSolver> solver);
    void SetConfig(const Config& config);

    // From one hand over the shoulders to the other, in the units of another node.
    static float ComputeWingspan(const BipedIKSolver& solver, const engine::Node& baseSpace);
    static int GetMirroredNodeIndex(int nodeIndex);

    void Fields(engine::FieldList&) override;
    void OnCreate() override;

private:
    bool UpdateOnPoseDetection(const Lumora::BodyPoseDetection& detection) override;
    void ReadModelConfig();
    void InitializeSolvers();
    const Lumora::BodyPose& Transform(const Lumora::BodyPose& pose, float poseWingspan);
    void PlaceTargets(const Lumora::BodyPose& pose, engine::vec2 frameSize, float scale);
    void PlaceLegs(float scale);

    Config config_;
    engine::Ref<BipedIKSolver> bipedIKSolver_;
    float initWingspan_ = 0;  // of the model, in its own units
    engine::vec3 leftFootRelPosToUpperArmCenterInBodySpace_{0}, rightFootRelPosToUpperArmCenterInBodySpace_{0},
        leftThighRelPosToUpperArmCenterInBodySpace_{0}, rightThighRelPosToUpperArmCenterInBodySpace_{0};
    Lumora::FloatHistory pixelPerInchHistory_{1};
    Lumora::BodyPose reusableTransformedPose_;
};

}  // namespace Durazi
