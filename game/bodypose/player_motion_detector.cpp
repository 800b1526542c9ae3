#include "game/bodypose/player_motion_detector.h"

namespace Lumora {

void PlayerMotionDetector::Fields(engine::FieldList& f) {
    ActionDetector::Fields(f);
    FIELDS(f, Optional(bodyDetector), playerIndex);
}

void PlayerMotionDetector::OnStart() {
    if (!bodyDetector) return;
    struct Latest {
        std::mutex mutex;
        Drawing drawing;
    };
    const auto latest = std::make_shared<Latest>();
    bodyDetector->captureBodyPoseDetection.Add(*this, [this, latest](const BodyPoseDetectionPointer& detection) {
        HandleBodyPoseDetection(*detection);
        if (!renderSettings.shouldRender) return;
        Drawing drawing = DrawState();
        std::lock_guard lock(latest->mutex);
        latest->drawing = std::move(drawing);
    });
    bodyDetector->drawOnDebugFrame.Add(*this, [latest](cv::Mat& frame, bool) {
        std::lock_guard lock(latest->mutex);
        if (latest->drawing) latest->drawing(frame);
    });
}

void PlayerMotionDetector::OnDestroy() {
    if (!bodyDetector) return;
    bodyDetector->captureBodyPoseDetection.Remove(*this);
    bodyDetector->drawOnDebugFrame.Remove(*this);
}

}  // namespace Lumora
