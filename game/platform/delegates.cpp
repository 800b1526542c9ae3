#include "game/platform/delegates.h"

#include "engine/program/application.h"

namespace Halix::Platform {

static std::shared_ptr<DetectionDelegate> detection;

void DetectionController::Register(std::shared_ptr<DetectionDelegate> detectionDelegate) {
    detection = std::move(detectionDelegate);
}
void DetectionController::PauseAllDetection() {
    if (detection) detection->PauseAllDetection();
}
void DetectionController::ResumeAllDetection() {
    if (detection) detection->ResumeAllDetection();
}
void DetectionController::PauseAllDetectionForAppState() {
    if (detection) detection->PauseAllDetectionForAppState();
}
void DetectionController::ResumeAllDetectionForAppState() {
    if (detection) detection->ResumeAllDetectionForAppState();
}
void DetectionController::PauseAllDetectionForCamera() {
    if (detection) detection->PauseAllDetectionForCamera();
}
void DetectionController::ResumeAllDetectionForCamera() {
    if (detection) detection->ResumeAllDetectionForCamera();
}

namespace {
class DefaultDeviceActionDelegate final : public DeviceActionDelegate {
    void ExitGame() override { engine::App().Quit(); }
};
}  // namespace
std::shared_ptr<DeviceActionDelegate> DeviceActionDelegate::instance = std::make_shared<DefaultDeviceActionDelegate>();

}  // namespace Halix::Platform
