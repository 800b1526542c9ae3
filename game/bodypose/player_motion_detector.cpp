#include "game/bodypose/player_motion_detector.h"

namespace Lumora {

void PlayerMotionDetector::Fields(engine::FieldList& f) {
    ActionDetector::Fields(f);
    FIELDS(f, Optional(bodyDetector), playerIndex);
}

void PlayerMotionDetector::OnStart() {
    if (!bodyDetector) return;
    bodyDetector->captureBodyPoseDetection.Add(*this, [this](const BodyPoseDetectionPointer& detection) {
        HandleBodyPoseDetection(*detection);
        if (!renderSettings.shouldRender) return;
        Drawing drawing = DrawState();
        std::lock_guard lock(mutex_);
        drawing_ = std::move(drawing);
    });
    bodyDetector->drawOnDebugFrame.Add(*this, [this](cv::Mat& frame, bool space) { DrawOnFrame(frame, space); });
}

void PlayerMotionDetector::OnDestroy() {
    if (!bodyDetector) return;
    bodyDetector->captureBodyPoseDetection.Remove(*this);
    bodyDetector->drawOnDebugFrame.Remove(*this);
}

void PlayerMotionDetector::DrawOnFrame(cv::Mat& frame, bool) {
    std::lock_guard lock(mutex_);
    if (drawing_) drawing_(frame);
}

}  // namespace Lumora
