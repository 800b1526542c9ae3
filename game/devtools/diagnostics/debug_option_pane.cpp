#include "game/devtools/diagnostics/debug_option_pane.h"

#include "engine/base/log.h"
#include "engine/program/application.h"
#include "engine/ui/button.h"
#include "game/devtools/diagnostics/pipeline_status_reporter.h"
#include "game/tracking/camera/camera_frame_provider.h"
#include "game/tracking/detection_manager.h"
#include "game/ui/widgets/dropdown.h"

template struct engine::Registered<RuntimeDebugOption::DebugOptionPane>;

namespace RuntimeDebugOption {

using namespace Lumora;

void DebugOptionPane::Fields(engine::FieldList& f) {
    FIELDS(f, fpsDropdown, cameraDropdown, frameResolutionDropdown, toggleLatencyAuditorButton,
           toggleDetectionHudButton, toggleMachineViewButton, cyclePrimaryDetectorButton, reloadButton,
           Optional(latencyAuditorPanel));
}

// The manager of the scene; null without one.
static CvDetectionManager* Manager() {
    for (auto& manager : CvDetectionManager::All())
        if (manager) return manager.Get();
    return nullptr;
}

static void ToggleDetectionHud() {
    CvDetectionManager* manager = Manager();
    if (!manager || !manager->detectionHudConfig.detectionHudManager) return;
    DetectionHudConfig& config = manager->detectionHudConfig;
    config.detectionHudManager->ToggleDetectionHud();
    config.hudState = config.hudState == DetectionHudState::Off ? DetectionHudState::Fixed : DetectionHudState::Off;
}

static void ToggleMachineView() {
    CvDetectionManager* manager = Manager();
    if (manager && manager->machineViewConfig.machineViewManager)
        manager->machineViewConfig.machineViewManager->ToggleMachineView();
}

void DebugOptionPane::OnCreate() {
    defaultFps_ = engine::App().frameLimit;
    defaultFrameResolution_ = GlobalOptions::Shared().frameResolution;
    fpsDropdown->ValueChangedByUser.Add(*this, [this](int option) { ChangeFps(FpsOptions(option)); });
    cameraDropdown->ValueChangedByUser.Add(*this, [this](int option) { ChangeCamera(option); });
    frameResolutionDropdown->ValueChangedByUser.Add(
        *this, [this](int option) { ChangeFrameResolution(FrameResolutionOptions(option)); });

    toggleLatencyAuditorButton->GetNode().SetActive(bool(latencyAuditorPanel));
    toggleLatencyAuditorButton->clicked.Add(
        *this, [this] { latencyAuditorPanel->SetActive(!latencyAuditorPanel->IsActive()); });
    toggleDetectionHudButton->clicked.Add(*this, ToggleDetectionHud);
    toggleMachineViewButton->clicked.Add(*this, ToggleMachineView);
    cyclePrimaryDetectorButton->clicked.Add(*this, [this] { CyclePrimaryDetector(); });
    reloadButton->clicked.Add(*this, [this] { Reload(); });
}

// Cameras come and go while the page is closed.
void DebugOptionPane::OnEnable() {
    std::vector<std::string> cameras{"Default"};
    for (int i = 0; i < DeviceQuery::CameraDeviceCount(); ++i)
        cameras.push_back(DeviceQuery::QueryCameraDevice(i)->deviceName);
    cameraDropdown->SetOptions(std::move(cameras));
}

void DebugOptionPane::ChangeFps(FpsOptions option) {
    engine::App().vSyncCount = 0;
    engine::App().frameLimit = option == FpsOptions::FPS_60   ? 60
                               : option == FpsOptions::FPS_30 ? 30
                               : option == FpsOptions::FPS_15 ? 15
                                                              : defaultFps_;
}

void DebugOptionPane::ChangeCamera(int option) {
    if (option <= 0) {
        engine::LogInfo("DebugOptionPane: ChangeCamera default option");
        return;
    }
    const HalixCameraDevice* device = DeviceQuery::QueryCameraDevice(option - 1);
    if (!device) return;  // it was unplugged
    GlobalOptions::Shared().targetCameraName = device->deviceName;
    engine::LogInfo("DebugOptionPane: ChangeCamera option: {0} deviceName: {1}", option, device->deviceName);
}

void DebugOptionPane::ChangeFrameResolution(FrameResolutionOptions option) {
    using enum FrameResolutionOptions;
    Resolution& resolution = GlobalOptions::Shared().frameResolution;
    resolution = option == RESOLUTION_1080P  ? Resolution{1920, 1080}
                 : option == RESOLUTION_720P ? Resolution{1280, 720}
                 : option == RESOLUTION_480P ? Resolution{640, 480}
                                             : defaultFrameResolution_;
    engine::LogInfo("DebugOptionPane: ChangeFrameResolution {0}x{1}", resolution.width, resolution.height);
}

void DebugOptionPane::CyclePrimaryDetector() {
    const auto reporters = GetNode().GetWorld()->Root().GetInTree<PipelineStatusReporter>();
    if (!reporters.empty()) reporters[0]->CyclePrimaryDetectorIndex();
}

void DebugOptionPane::Reload() {
    CvDetectionManager* manager = Manager();
    if (!manager) return;
    if (manager->detectionHudConfig.hudState != DetectionHudState::Off) ToggleDetectionHud();
    manager->StopRunning();
    if (manager->cameraFrameProvider) manager->cameraFrameProvider->overrideProcessFrameCrop = {};
    for (CvDetector* detector : GetNode().GetWorld()->Root().GetInTree<CvDetector>(true)) detector->Reload();
    manager->StartRunning();
}

}  // namespace RuntimeDebugOption
