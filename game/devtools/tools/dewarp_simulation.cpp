#include "game/devtools/tools/dewarp_simulation.h"

#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include "engine/base/log.h"
#include "engine/input/input.h"
#include "engine/ui/canvas.h"
#include "game/devtools/tools/dewarp_module_sysprop.h"
#include "game/tracking/camera/camera.h"
#include "game/tracking/framing/dewarp.h"
#include "game/tracking/numeric.h"
#include "game/ui/navigation/keyboard_navigation_controller.h"

template struct engine::Registered<Lumora::DewarpSimulationController>;

namespace Lumora {

using engine::Key, engine::vec2, engine::vec3;

void DewarpSimulationController::Fields(engine::FieldList& f) {
    FIELDS(f, simulationWindow, resultSimulationWindow, cameraPreview, controlRect, anchorGroup, centerAnchor, hint,
           anchorPrefab, frameWidth, frameHeight);
}

void DewarpSimulationController::OnStart() {
    ShowMode();
}

// ---- the camera

void DewarpSimulationController::ShowMode() {
    DewarpModuleSysprop& module = DewarpModuleSysprop::Instance();
    module.config[DewarpProperty::UseDewarp] = showSimulate_ ? "false" : "true";
    if (!showSimulate_) {
        const Dewarp::SimulationWindow& result = *resultSimulationWindow;
        module.config[DewarpProperty::Pitch] = engine::ToText(result.pitch);
        module.config[DewarpProperty::Yaw] = engine::ToText(result.yaw);
        module.config[DewarpProperty::Fov] = engine::ToText(result.fov);
    }
    module.ApplyIfCapable();
    cameraPreview->GetNode().SetActive(!showSimulate_);
    halixCamera_.reset();
    (showSimulate_ ? StartCamera(1440, 1080) : StartCamera(frameWidth, frameHeight)).Forget();
}

// Only a console's camera has a picture to straighten.
engine::Task<bool> DewarpSimulationController::StartCamera(int width, int height) {
    if (!FindFisheyeCamera() || !co_await DeviceQuery::RequestCameraPermission(*this)) co_return false;
    halixCamera_ = DeviceQuery::CreateHalixCamera(true, width, height, 30);
    if (!halixCamera_) co_return false;
    halixCamera_->Open();
    co_return true;
}

void DewarpSimulationController::OnUpdate() {
    hint->SetActive(!halixCamera_);
    if (halixCamera_ && halixCamera_->CameraTexture()) {
        const auto& texture = halixCamera_->CameraTexture();
        cameraPreview->texture = simulationWindow->texture = resultSimulationWindow->texture = texture;
    }
    if (Halix::KeyboardNavigation::KeyboardNavigationController::only) return;  // somebody else has the keys
    if (HandlePointer()) HandleKeys();
}

// ---- anchors

bool DewarpSimulationController::HandlePointer() {
    const engine::Input& input = engine::Inputs();
    if (!input.WentDown(Key::PointerLeft)) return true;
    const engine::Rect area = controlRect->Area();
    const std::optional<vec2> place = engine::ScreenToNode(input.Pointer(), *controlRect, nullptr);
    if (!place || *place != glm::clamp(*place, area.min, area.max)) return false;
    if (std::exchange(shouldClearAnchor_, false)) {
        for (auto& anchor : anchors_) anchor->Destroy();
        anchors_.clear();
    }
    engine::Node& added = Instantiate(*anchorPrefab, *anchorGroup);
    added.position = vec3(*place - area.min, 0);
    anchors_.push_back(added);
    vec3 sum(0);
    for (auto& anchor : anchors_) sum += anchor->position;
    centerAnchor->position = sum / float(anchors_.size());
    return true;
}

// Anchors stand where the rectangle's lower left corner is their origin.
vec2 DewarpSimulationController::FramePoint(const engine::Node& anchor) const {
    return vec2(anchor.position) * vec2(frameWidth, frameHeight) / controlRect->Area().Size();
}

static vec3 Normalized(vec3 v) {
    const float length = glm::length(v);
    return length > 1e-5f ? v / length : vec3(0);
}

vec3 DewarpSimulationController::RayThrough(const engine::Node& anchor) const {
    const Dewarp::SimulationWindow& view = *simulationWindow;
    return Normalized(DewarpUtils::CameraRayFromPerspective(FramePoint(anchor), float(frameWidth), float(frameHeight),
                                                            view.fov, view.pitch, view.yaw, view.roll));
}

void DewarpSimulationController::PerformDynamicDewarp() {
    engine::LogInfo("{0}", BasicUtils::ToString(FramePoint(*centerAnchor), 2));
    const vec3 ray = RayThrough(*centerAnchor);
    Dewarp::SimulationWindow& result = *resultSimulationWindow;
    result.pitch = DewarpUtils::CalculatePitchFromVector(ray);
    result.yaw = float(DewarpUtils::CalculateYawFromVector(ray));
    result.fov = CalculateMinimumFov(result.pitch, result.yaw);
}

// The smallest horizontal field of view around a direction that shows all anchors.
float DewarpSimulationController::CalculateMinimumFov(float targetPitch, float targetYaw) const {
    const auto rotated = [&](vec3 v) { return DewarpUtils::RotateVector(v, targetPitch, 0, targetYaw); };
    const vec3 ahead = rotated({0, 1, 0}), right = rotated({1, 0, 0}), up = rotated({0, 0, 1});
    const float shape = float(frameWidth) / float(frameHeight);
    float widest = 0;  // the tangent of half the angle
    for (auto& anchor : anchors_) {
        const vec3 ray = RayThrough(*anchor);
        const vec3 offset = ray / glm::dot(ahead, ray) - ahead;  // in the target's picture, at a distance of 1
        widest = std::max({widest, std::abs(glm::dot(offset, up)) * shape, std::abs(glm::dot(offset, right))});
    }
    return 2 * glm::degrees(std::atan(widest));
}

// ---- keys

void DewarpSimulationController::HandleKeys() {
    const engine::Input& input = engine::Inputs();
    Dewarp::SimulationWindow& view = *simulationWindow;
    const std::tuple<Key, float&, float> steps[] = {{Key::Q, view.fov, -1},   {Key::E, view.fov, 1},
                                                    {Key::W, view.pitch, -1}, {Key::S, view.pitch, 1},
                                                    {Key::A, view.yaw, -1},   {Key::D, view.yaw, 1}};
    for (auto& [key, value, step] : steps)
        if (input.IsHeld(key)) value += step;
    if (input.WentDown(Key::Right)) {
        showSimulate_ = !showSimulate_;
        ShowMode();
    }
    if (input.WentDown(Key::Digit0)) {
        PerformDynamicDewarp();
        shouldClearAnchor_ = true;
    }
}

}  // namespace Lumora
