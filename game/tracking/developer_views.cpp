#include "game/tracking/developer_views.h"

#include <opencv2/imgproc.hpp>

#include "engine/ui/canvas.h"
#include "game/tracking/detection_manager.h"

template struct engine::Registered<Lumora::DetectionHudManager>;
template struct engine::Registered<Lumora::MachineViewManager>;

namespace Lumora {

// ---- The small window ----

void DetectionHudManager::Fields(engine::FieldList& f) {
    FIELDS(f, Optional(cvDetectionManager), detectionHud);
}

void DetectionHudManager::OnStart() {
    for (Detector* detector : GetNode().GetWorld()->Root().GetInTree<Detector>(true)) detectors_.push_back(*detector);
}

void DetectionHudManager::OnDestroy() {
    CopyBackupAttributesToCvDetectionManager();
}

void DetectionHudManager::ToggleDetectionHud() {
    engine::Node& hud = detectionHud->GetNode();
    if (hud.IsActive()) {
        CopyBackupAttributesToCvDetectionManager();
        hud.SetActive(false);
        return;
    }
    CopyBackupAttributesFromCvDetectionManager();
    if (cvDetectionManager) {
        cvDetectionManager->outputImageFitMode = OutputImageFitMode::None;
        cvDetectionManager->outputImage = detectionHud;
        cvDetectionManager->showDebugFrame = true;
        cvDetectionManager->renderDebugText = false;
    }
    for (auto& detector : detectors_)
        if (detector) detector->renderSettings = {true, 3, 3};
    hud.SetActive(true);
}

void DetectionHudManager::CopyBackupAttributesFromCvDetectionManager() {
    if (!cvDetectionManager)
        for (auto& manager : CvDetectionManager::All())
            if (!cvDetectionManager && manager && manager->GetNode().IsActiveInHierarchy())
                cvDetectionManager = manager;
    if (!cvDetectionManager) return;
    Backup backup{cvDetectionManager->showDebugFrame,
                  cvDetectionManager->renderDebugText,
                  cvDetectionManager->outputImage,
                  cvDetectionManager->outputImageFitMode,
                  {}};
    for (auto& detector : detectors_)
        backup.renderSettings.push_back(detector ? detector->renderSettings : DetectorRenderSettings());
    cvDetectionManagerBackup_ = std::move(backup);
}

void DetectionHudManager::CopyBackupAttributesToCvDetectionManager() {
    const std::optional<Backup> backup = std::exchange(cvDetectionManagerBackup_, std::nullopt);
    if (!backup || !cvDetectionManager) return;
    cvDetectionManager->showDebugFrame = backup->showDebugFrame;
    cvDetectionManager->renderDebugText = backup->renderDebugText;
    cvDetectionManager->outputImage = backup->outputImage;
    cvDetectionManager->outputImageFitMode = backup->outputImageFitMode;
    for (size_t i = 0; i < detectors_.size(); ++i)
        if (detectors_[i]) detectors_[i]->renderSettings = backup->renderSettings[i];
}

constexpr float zoom = 1.1f;

void DetectionHudManager::EnlargeDetectionHud() {
    detectionHud->GetNode().scale *= zoom;
}
void DetectionHudManager::ShrinkDetectionHud() {
    detectionHud->GetNode().scale /= zoom;
}
void DetectionHudManager::AdjustDetectionHudPos(int x, int y) {
    engine::vec3 place = detectionHud->GetNode().WorldPosition() + engine::vec3(x, y, 0);
    place.z = 0;
    detectionHud->GetNode().SetWorldPosition(place);
}

void DetectionHudConfig::Fields(engine::FieldList& f) {
    FIELDS(f, Optional(detectionHudManager), detectionHudAdjustmentSize, detectionHudTriggers,
           detectionHudEnlargeTriggers, detectionHudShrinkTriggers, detectionHudMoveLeftTriggers,
           detectionHudMoveRightTriggers, detectionHudMoveUpTriggers, detectionHudMoveDownTriggers,
           detectionHudAdjustmentCompleteTriggers, hudState);
}

void DetectionHudConfig::HandleKeys() {
    if (!detectionHudManager) return;
    if (IsAnyCompleted(detectionHudTriggers)) {
        detectionHudManager->ToggleDetectionHud();
        hudState = hudState == DetectionHudState::Off ? DetectionHudState::Adjustable : DetectionHudState::Off;
    }
    if (hudState != DetectionHudState::Adjustable) return;
    const int size = detectionHudAdjustmentSize;
    if (IsAnyCompleted(detectionHudMoveLeftTriggers)) detectionHudManager->AdjustDetectionHudPos(-size, 0);
    if (IsAnyCompleted(detectionHudMoveRightTriggers)) detectionHudManager->AdjustDetectionHudPos(size, 0);
    if (IsAnyCompleted(detectionHudMoveUpTriggers)) detectionHudManager->AdjustDetectionHudPos(0, size);
    if (IsAnyCompleted(detectionHudMoveDownTriggers)) detectionHudManager->AdjustDetectionHudPos(0, -size);
    if (IsAnyCompleted(detectionHudAdjustmentCompleteTriggers)) hudState = DetectionHudState::Fixed;
    if (IsAnyCompleted(detectionHudEnlargeTriggers)) detectionHudManager->EnlargeDetectionHud();
    if (IsAnyCompleted(detectionHudShrinkTriggers)) detectionHudManager->ShrinkDetectionHud();
}

// ---- The white view ----

void MachineViewManager::Fields(engine::FieldList& f) {
    FIELDS(f, blankBackground, canvas);
}

void MachineViewManager::OnStart() {
    for (CvDetector* detector : GetNode().GetWorld()->Root().GetInTree<CvDetector>()) cvDetectors_.push_back(*detector);
}

void MachineViewManager::ToggleMachineView() {
    engine::Node& background = blankBackground->GetNode();
    background.SetActive(!background.IsActive());
}

void MachineViewManager::OnUpdate() {
    if (!blankBackground->GetNode().IsActive()) return;
    cv::Mat drawing;
    for (auto& detector : cvDetectors_) {
        if (!detector || !detector->latestDetection) continue;
        if (drawing.empty())
            drawing = cv::Mat(cv::Size(detector->latestDetection->transformInfo.displayFrameSize), CV_8UC4,
                              cv::Scalar::all(255));
        detector->DrawOnFrame(drawing, true);
    }
    if (drawing.empty()) return;
    const engine::vec2 size = canvas->GetNode().Area().Size() * canvas->ScaleFactor();
    cv::Mat picture;
    cv::resize(drawing, picture, {std::max(int(size.x), 1), std::max(int(size.y), 1)});
    cv::flip(picture, picture, 0);  // textures have their bottom row first
    OpenCVUtils::WriteTexture(texture_, picture);
    blankBackground->texture = texture_;
}

void MachineViewConfig::Fields(engine::FieldList& f) {
    FIELDS(f, Optional(machineViewManager), machineViewTriggers);
}

void MachineViewConfig::HandleKeys() {
    if (machineViewManager && IsAnyCompleted(machineViewTriggers)) machineViewManager->ToggleMachineView();
}

}  // namespace Lumora
