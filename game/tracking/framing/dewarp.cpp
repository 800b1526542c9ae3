#include "game/tracking/framing/dewarp.h"

#include <glm/trigonometric.hpp>

#include "engine/base/format.h"

namespace Lumora {

bool DewarpInfo::operator==(const DewarpInfo& other) const {
    auto same = [](float a, float b) { return a == b || (std::isnan(a) && std::isnan(b)); };
    return same(tilt, other.tilt) && same(pan, other.pan) && same(fov, other.fov);
}

std::string DewarpInfo::ToString() const {
    return engine::Format("({0}, {1}, {2})", tilt, pan, fov);
}

void DynamicDewarpConfig::Fields(engine::FieldList& f) {
    FIELDS(f, dontApplyConfig, autoTiltOnStart, ignoreGameViewport, enableTrackingWithGameViewport, autoTiltPriority,
           alwaysUseAutoTiltPriority, continuousAutoTiltMode, continuousAutoTiltTweening, pausePreviewWhenInitializing,
           recoveryDelay, tiltAngleStepSize, tiltAngleLeeway, minStableFrames);
}

engine::vec3 DewarpUtils::CameraRay(engine::vec2 xy, float perspWidth, float perspHeight, float fov) {
    float t = std::tan(glm::radians(fov) / 2);
    return {t * (2 * xy.x / perspWidth - 1), 1, t * (perspHeight / perspWidth) * (2 * xy.y / perspHeight - 1)};
}

engine::vec3 DewarpUtils::CameraRayFromPerspective(engine::vec2 xy, float perspWidth, float perspHeight, float fov,
                                                   float pitch, float yaw, float roll) {
    return RotateVector(CameraRay(xy, perspWidth, perspHeight, fov), pitch, roll, yaw);
}

engine::vec3 DewarpUtils::RotateVector(engine::vec3 p, float pitch, float roll, float yaw) {
    auto turn = [](float& a, float& b, float degrees) {
        float c = std::cos(glm::radians(degrees)), s = std::sin(glm::radians(degrees));
        std::tie(a, b) = std::pair(a * c + b * s, b * c - a * s);
    };
    turn(p.y, p.z, pitch);
    turn(p.x, p.z, -roll);
    turn(p.x, p.y, yaw);
    return p;
}

float DewarpUtils::CalculatePitchFromVector(engine::vec3 centerRay) {
    return -glm::degrees(std::atan(centerRay.z / std::hypot(centerRay.x, centerRay.y)));
}

int DewarpUtils::CalculateYawFromVector(engine::vec3 centerRay) {
    return int(glm::degrees(std::atan(centerRay.x / centerRay.y)));
}

}  // namespace Lumora
