/*
 * Turns the positions of two wrists into a steering angle and drives a kart by it. In each late
 * update the movement controller smooths the wrists, works out the angle and stores it in
 * steeringWheelRotation, which the wheel, the kart and the text read. The wheel and the text have
 * a later callOrder and so see the angle of the same frame, while the kart moves in fixed steps
 * and uses the last one stored. The ground follows the node it is given, in whole squares.
 */
#include "game/devtools/samples/driving.h"

#include "engine/graphics/renderer.h"
#include "engine/ui/text.h"
#include "game/bodypose/pose_followers.h"
#include "game/tracking/numeric.h"

template struct engine::Registered<Lumora::DrivingMovementController>;
template struct engine::Registered<Lumora::SteeringWheelController>;
template struct engine::Registered<Lumora::KartController>;
template struct engine::Registered<Lumora::KartMetrics>;
template struct engine::Registered<Lumora::EndlessGround>;

namespace Lumora {

using engine::vec2, engine::vec3;

// ---- from the wrists to the wheel

void SmoothBodyPoseNode::Update(const engine::Node& object) {
    // The smoothed visibility decides, not the raw one. While it still holds, an unseen point goes
    // on without a new target; once it has dropped, the position is emptied, and TargetAngle
    // counts that hand as missing.
    const bool isSeen = object.IsActiveInHierarchy();
    if (!smoothIsVisible_.Update(isSeen))
        smoothPosition_.Set({});
    else if (isSeen)
        smoothPosition_.Update(vec2(object.WorldPosition()));
    else
        smoothPosition_.Update();
}

void SmoothBodyPoseNode::Reset() {
    smoothIsVisible_.Set(false);
    smoothPosition_.Set({});
}

// Without a position nothing follows the bar.
std::string SmoothBodyPoseNode::ToString() const {
    const auto place = Position();
    return engine::Format("{0}|{1}", smoothIsVisible_.State().Get().floatValue,
                          place ? BasicUtils::ToString(*place, 2) : "");
}

void DrivingMovementController::Fields(engine::FieldList& f) {
    FIELDS(f, leftWristNode, rightWristNode, minDrivingWheelAngle, drivingWheelSensitivity, drivingWheelAngleCurve);
}

float DrivingMovementController::DetectDrivingWheelRotation() {
    smoothLeftWristNode_.Update(leftWristNode->GetNode());
    smoothRightWristNode_.Update(rightWristNode->GetNode());
    // A target of 0 goes through the smoothing as well, so the wheel turns back gradually when the
    // hands are lost.
    return steeringWheelResult_.Update(TargetAngle());
}

float DrivingMovementController::TargetAngle() {
    const auto left = smoothLeftWristNode_.Position(), right = smoothRightWristNode_.Position();
    // Only two visible hands ever set the centre, and it is kept when both are lost. One hand that
    // returns can therefore steer at once, while one hand at the very beginning gives 0.
    const auto center = steeringWheelCenter_.State().Get().current;
    vec2 across;  // from the right hand to the left one, or half of that way
    if (left && right) {
        across = *left - *right;
        steeringWheelCenter_.Update((*left + *right) / 2.f);
    } else if ((left || right) && center) {
        across = left ? *left - *center : *center - *right;
        // The centre is its own target here, so a single hand does not pull it along.
        steeringWheelCenter_.Update(center);
    } else {
        return 0;  // nobody holds the wheel, or one hand alone has begun
    }
    const float length = glm::length(across);
    // Hands in the same place have no direction, and the division below needs a length.
    if (length < 1e-15f) return 0;
    // Level hands, the left one at the smaller x, give 0 degrees. With the left at (-1, 1) and the
    // right at (1, -1), across is (-2, 2) and the tilt 45. Rounding could push the quotient just
    // past 1, where acos gives NaN, hence the clamp.
    const float tilt = glm::degrees(std::acos(std::clamp(-across.x / length, -1.f, 1.f)));
    if (tilt <= minDrivingWheelAngle) return 0;
    // Taking off the minimum lets the angle grow from 0 at the threshold instead of jumping. With
    // the default values a tilt of 45 hands the curve (45 - 10) * 1.2 = 42.
    const float angle = drivingWheelAngleCurve(drivingWheelSensitivity * (tilt - minDrivingWheelAngle));
    // The arc cosine knows no side, so the sign comes from which hand is higher.
    return across.y >= 0 ? angle : -angle;
}

void SteeringWheelController::Fields(engine::FieldList& f) {
    FIELDS(f, drivingMovementController);
}

void SteeringWheelController::OnLateUpdate() {
    // The kart takes this angle as it is about y; the wheel needs the opposite sign about z.
    GetNode().rotation = {0, 0, -drivingMovementController->steeringWheelRotation};
}

// ---- the kart

void KartController::Fields(engine::FieldList& f) {
    FIELDS(f, drivingMovementController, baseVelocity);
}

void KartController::OnFixedUpdate() {
    engine::Node& kart = GetNode();
    // The angle is the heading itself, not a rate of turning: a wheel held at 30 degrees keeps the
    // kart on a straight line at 30 degrees, and a straight wheel brings it back to +z.
    kart.SetWorldEuler({0, drivingMovementController->steeringWheelRotation, 0});
    // Has to follow the turn above, or the kart would move along the heading of the step before.
    velocity_ = kart.WorldRotation() * vec3(0, 0, baseVelocity);
    kart.SetWorldPosition(kart.WorldPosition() + velocity_ * float(engine::FrameLoop::fixedStep));
}

void KartMetrics::Fields(engine::FieldList& f) {
    FIELDS(f, movementController, kart, text);
}

void KartMetrics::OnLateUpdate() {
    text->text = engine::Format("Kart Position: {0}\nKart Rotation: {1}\nKart Velocity : {2}",
                                BasicUtils::ToString(kart->GetNode().WorldPosition(), 2),
                                BasicUtils::ToString(double(movementController->steeringWheelRotation), 2),
                                BasicUtils::ToString(kart->Velocity(), 2));
}

void EndlessGround::Fields(engine::FieldList& f) {
    FIELDS(f, below, lines, square, squares);
}

// Each side of a square is a piece of its own: fog is worked out at the corners.
void EndlessGround::OnCreate() {
    constexpr float halfWidth = 0.03f;
    const float half = square * float(squares) / 2;
    auto add = [this](vec3 begin, vec3 end, vec3 aside) {
        auto corner = [](vec3 at) { return engine::Vertex{at, {}, {0, 1, 0, 0}, {0, 1, 0, 0}, {}}; };
        lines->mesh.AddQuad(corner(begin - aside), corner(end - aside), corner(end + aside), corner(begin + aside));
    };
    // One more line than squares closes the far edge. With the defaults that is 25 lines of 24
    // pieces in both directions, 1200 quads between -48 and 48.
    for (int i = 0; i <= squares; ++i)
        for (int j = 0; j < squares; ++j) {
            const float across = float(i) * square - half, along = float(j) * square - half;
            add({across, 0, along}, {across, 0, along + square}, {halfWidth, 0, 0});
            add({along, 0, across}, {along + square, 0, across}, {0, 0, halfWidth});
        }
}

void EndlessGround::OnLateUpdate() {
    const vec3 place = below->WorldPosition();
    // A shift by whole squares lays line on line, so the jump can't be seen. With squares of 4, x
    // = 5.9 puts the grid at 4 and x = 6.1 puts it at 8. The height stays 0, and square must not
    // be 0.
    GetNode().SetWorldPosition({std::round(place.x / square) * square, 0, std::round(place.z / square) * square});
}

}  // namespace Lumora
