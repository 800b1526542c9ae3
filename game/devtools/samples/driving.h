// A steering wheel made of two wrists, and the kart that it steers.
#pragma once
#include "engine/animation/easing.h"
#include "game/tracking/motion/smoothed_values.h"

namespace engine {
class MeshRenderer;
class Text;
}  // namespace engine

namespace Lumora {

class InGameBodyPoseNodeFollower;

// A point that may get lost for a moment: it then goes on towards where it was last seen.
class SmoothBodyPoseNode {
public:
    explicit SmoothBodyPoseNode(float smoothTime) : smoothPosition_(smoothTime) {}
    void Update(const engine::Node& object);  // which is active while the point is seen
    void Reset();
    bool IsVisible() const { return smoothIsVisible_.State().Get().current; }
    std::optional<engine::vec2> Position() const { return smoothPosition_.State().Get().current; }
    std::string ToString() const;

private:
    SmoothBool smoothIsVisible_{0.1f, 1, 0.1f};
    SmoothDampVector2 smoothPosition_;
};

class DrivingMovementController final : public engine::Component {
public:
    void Fields(engine::FieldList&) override;
    void OnLateUpdate() override { steeringWheelRotation = DetectDrivingWheelRotation(); }

    engine::Ref<InGameBodyPoseNodeFollower> leftWristNode, rightWristNode;  // as seen in the mirror
    float minDrivingWheelAngle = 10;                                        // degrees; below it counts as straight on
    float drivingWheelSensitivity = 1.2f;
    engine::Curve drivingWheelAngleCurve{{0, 0, {}, {}},
                                         {360, 360, {}, {}}};  // the degrees that the wheel makes of these

    float steeringWheelRotation = 0;  // degrees; positive: the left hand is the upper one, and it goes to the right

private:
    float DetectDrivingWheelRotation();
    float TargetAngle();

    SmoothBodyPoseNode smoothLeftWristNode_{0.1f}, smoothRightWristNode_{0.1f};
    SmoothDampVector2 steeringWheelCenter_{0.1f};
    SmoothDampFloat steeringWheelResult_{0.05f};
};

class SteeringWheelController final : public engine::Component {
public:
    static constexpr int callOrder = 1;  // after the movement
    void Fields(engine::FieldList&) override;
    void OnLateUpdate() override;
    engine::Ref<DrivingMovementController> drivingMovementController;
};

class KartController final : public engine::Component {
public:
    void Fields(engine::FieldList&) override;
    void OnFixedUpdate() override;
    engine::Ref<DrivingMovementController> drivingMovementController;
    float baseVelocity = 1;  // metres a second
    const engine::vec3& Velocity() const { return velocity_; }

private:
    engine::vec3 velocity_{0};
};

class KartMetrics final : public engine::Component {
public:
    static constexpr int callOrder = 1;
    void Fields(engine::FieldList&) override;
    void OnLateUpdate() override;
    engine::Ref<DrivingMovementController> movementController;
    engine::Ref<KartController> kart;
    engine::Ref<engine::Text> text;
};

// Squares on the ground that end nowhere: they move on with the kart, by whole squares.
class EndlessGround final : public engine::Component {
public:
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnLateUpdate() override;
    engine::Ref<engine::Node> below;
    engine::Ref<engine::MeshRenderer> lines;
    float square = 4;  // metres
    int squares = 24;  // in each direction
};

}  // namespace Lumora
