#include "game/tracking/framing/phone_tilt.h"

#include <glm/trigonometric.hpp>

#include "engine/async/service.h"
#include "engine/base/format.h"
#include "engine/input/input.h"
#include "game/core/edition.h"
#include "game/tracking/numeric.h"

template struct engine::Registered<Lumora::GyroSetupController>;
template struct engine::Registered<Lumora::GyroTestingController>;

namespace Lumora {
namespace {

engine::vec3 GravityAt(float degrees) {
    return {0, -std::cos(glm::radians(degrees)), -std::sin(glm::radians(degrees))};
}

// The sensor of the editions for phones: the pointer's wheel tilts it.
class WheelSensor : public engine::Owner {
public:
    WheelSensor() {
        Turn(0);
        engine::Frames().frameBegins.Add(*this, [this] { Turn(engine::Inputs().Scroll().y); });
    }

private:
    void Turn(float degrees) {
        angle_ = std::clamp(angle_ + degrees, -90.f, 90.f);
        engine::Inputs().gravity = GravityAt(angle_);
    }
    float angle_ = 30;
};

bool IsPhone() {
    return Durazi::CurrentEdition() == Durazi::Edition::Android || Durazi::PlatformUtils::IsOnIosDevice();
}

}  // namespace

GyroSetupInstructionType GyroSetupState::ComputeGyroSetupInstructionType() const {
    using enum GyroSetupInstructionType;
    if (isGoodTilt) return GoodAngle;
    if (yAngle > maxYAngle && isTiltedUp) return TiltDown;
    return yAngle < minYAngle || !isTiltedUp ? TiltUp : None;
}

void GyroSetupState::RotatePhoneToMatchWorldPhone(engine::Node& phone) const {
    phone.SetLocalRotation(engine::quat(engine::vec3(0, 1, 0), phoneYInWorld));
}

void GyroSetupController::Fields(engine::FieldList& f) {
    FIELDS(f, minYAngle, maxYAngle, isGoodTiltSmoothWindow, useOverwriteAngle, overwriteAngle);
}

void GyroSetupController::OnCreate() {
    isGoodTiltHistory_ = History<bool>(isGoodTiltSmoothWindow);
}

void GyroSetupController::OnStart() {
    if (IsPhone()) engine::Service<WheelSensor>();
}

void GyroSetupController::SetYAngleRange(float aMinYAngle, float aMaxYAngle) {
    minYAngle = aMinYAngle;
    maxYAngle = aMaxYAngle;
}

void GyroSetupController::OnUpdate() {
    UpdateInstantly();
    UpdateSmoothly();
    StateUpdated.Raise(state_);
}

engine::vec3 GyroSetupController::Gravity() const {
    if (useOverwriteAngle) return GravityAt(overwriteAngle);
    return engine::Inputs().gravity.value_or(GravityAt((minYAngle + maxYAngle) / 2));
}

void GyroSetupController::UpdateInstantly() {
    const engine::vec3 g = state_.gravity = Gravity();
    state_.phoneYInWorld = {0, -g.y, -g.z};
    state_.yAngle = float(glm::degrees(std::acos(-double(g.y))));
    state_.isTiltedUp = g.z < 0;
    state_.isGoodTilt = state_.isTiltedUp && minYAngle <= state_.yAngle && state_.yAngle <= maxYAngle;
    state_.minYAngle = minYAngle;
    state_.maxYAngle = maxYAngle;
}

void GyroSetupController::UpdateSmoothly() {
    const double now = engine::Frames().FixedTime();
    isGoodTiltHistory_.Add(state_.isGoodTilt, now);
    isGoodTiltHistory_.UpdateCurrentFrameTime(now);
    if (isGoodTiltHistory_.TimeSpan() <= isGoodTiltSmoothWindow / 2) return;
    auto& decisions = isGoodTiltHistory_.ItemsFromNewToOld();
    const auto good = std::count_if(decisions.begin(), decisions.end(), [](auto& decision) { return decision.item; });
    state_.isGoodTiltSmoothed = size_t(good) * 2 > decisions.size();
}

void GyroTestingController::Fields(engine::FieldList& f) {
    FIELDS(f, debugText, phoneObject, phoneRenderer, gyroSetupController);
}

void GyroTestingController::OnCreate() {
    gyroSetupController->StateUpdated.Add(*this, [this](const GyroSetupState& state) {
        state.RotatePhoneToMatchWorldPhone(*phoneObject);
        phoneRenderer->color = state.isGoodTilt ? engine::vec4(0, 1, 0, 1) : engine::vec4(0, 0.44705883f, 1, 1);
        debugText->text = engine::Format(
            "g: {0}\nphoneYInWorld: {1}\nisTiltedUp: {2}\nyAngle: {3}\nAngle Range: [{4},{5}]\nisGood: {6} smoothed: "
            "{7}\n",
            BasicUtils::ToString(state.gravity, 2), BasicUtils::ToString(state.phoneYInWorld, 2), state.isTiltedUp,
            state.yAngle, state.minYAngle, state.maxYAngle, state.isGoodTilt, state.isGoodTiltSmoothed);
    });
}

}  // namespace Lumora
