// Carries the platform's wishes to pause and resume detection to every detection manager of the scene.
#pragma once
#include "game/platform/delegates.h"
#include "game/tracking/detection_manager.h"

namespace Lumora {

class CvDetectionDelegate : public Halix::Platform::DetectionDelegate {
public:
    static void SetupBeforeSceneLoad();  // once, when the program starts

    void PauseAllDetection() override { PauseAllDetectionForIntention(DetectionPauseIntention::Application); }
    void ResumeAllDetection() override { ResumeAllDetectionForIntention(DetectionPauseIntention::Application); }
    void PauseAllDetectionForAppState() override { PauseAllDetectionForIntention(DetectionPauseIntention::AppState); }
    void ResumeAllDetectionForAppState() override { ResumeAllDetectionForIntention(DetectionPauseIntention::AppState); }
    void PauseAllDetectionForCamera() override { PauseAllDetectionForIntention(DetectionPauseIntention::Camera); }
    void ResumeAllDetectionForCamera() override { ResumeAllDetectionForIntention(DetectionPauseIntention::Camera); }

    void PauseAllDetectionForIntention(DetectionPauseIntention intention);
    void ResumeAllDetectionForIntention(DetectionPauseIntention intention);
};

}  // namespace Lumora
