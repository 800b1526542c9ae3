// What the detectors see, for developers: their picture in a small window, and their drawings alone on white.
#pragma once
#include "engine/ui/image.h"
#include "game/tracking/detector.h"
#include "game/tracking/image_utils.h"
#include "game/tracking/input_key_sequence.h"

namespace engine {
class Canvas;
}

namespace Lumora {

class CvDetectionManager;

// Redirects the detection manager's debug picture into an image of its own.
class DetectionHudManager final : public engine::Component {
public:
    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void OnDestroy() override;

    engine::Ref<CvDetectionManager> cvDetectionManager;  // none: the first one that is active
    engine::Ref<engine::RawImage> detectionHud;

    void ToggleDetectionHud();
    void EnlargeDetectionHud();
    void ShrinkDetectionHud();
    void AdjustDetectionHudPos(int x, int y);  // pixels of the screen

private:
    // How the manager and the detectors, in the order of `detectors_`, showed their work before.
    struct Backup {
        bool showDebugFrame, renderDebugText;
        engine::Ref<engine::RawImage> outputImage;
        OutputImageFitMode outputImageFitMode;
        std::vector<DetectorRenderSettings> renderSettings;
    };
    void CopyBackupAttributesFromCvDetectionManager();
    void CopyBackupAttributesToCvDetectionManager();

    std::vector<engine::Ref<Detector>> detectors_;
    std::optional<Backup> cvDetectionManagerBackup_;  // only while the image is shown
};

enum class DetectionHudState { Off, Adjustable, Fixed };

struct DetectionHudConfig {
    engine::Ref<DetectionHudManager> detectionHudManager;
    int detectionHudAdjustmentSize = 10;  // pixels of the screen
    std::vector<InputKeySequence> detectionHudTriggers, detectionHudEnlargeTriggers, detectionHudShrinkTriggers,
        detectionHudMoveLeftTriggers, detectionHudMoveRightTriggers, detectionHudMoveUpTriggers,
        detectionHudMoveDownTriggers, detectionHudAdjustmentCompleteTriggers;
    DetectionHudState hudState = DetectionHudState::Off;
    void Fields(engine::FieldList& f);
    void HandleKeys();  // once a frame
};

// Covers the camera's picture with a white one, on which the detectors draw what they found.
class MachineViewManager final : public engine::Component {
public:
    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void OnUpdate() override;

    engine::Ref<engine::RawImage> blankBackground;  // active: the view is on
    engine::Ref<engine::Canvas> canvas;             // the picture gets as large

    void ToggleMachineView();

private:
    std::vector<engine::Ref<CvDetector>> cvDetectors_;
    std::shared_ptr<engine::Texture> texture_;
};

struct MachineViewConfig {
    engine::Ref<MachineViewManager> machineViewManager;
    std::vector<InputKeySequence> machineViewTriggers;
    void Fields(engine::FieldList& f);
    void HandleKeys();  // once a frame
};

}  // namespace Lumora
