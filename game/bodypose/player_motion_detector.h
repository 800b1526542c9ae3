// What the detectors have in common that watch how one player moves.
#pragma once
#include "game/bodypose/body_pose_detection_manager.h"

namespace Lumora {

class PlayerMotionDetector : public ActionDetector {
public:
    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void OnDestroy() override;

    engine::Ref<BodyPoseDetectionManager> bodyDetector;
    int playerIndex = 0;

    // Every detection, before the game changes it: poses in pixels of the displayed picture.
    virtual void HandleBodyPoseDetection(const BodyPoseDetection& detection) = 0;

protected:
    // Draws the state that it copied: it runs on the thread of the camera's frames, perhaps after this detector's end.
    using Drawing = std::function<void(cv::Mat& frame)>;
    virtual Drawing DrawState() const = 0;
};

}  // namespace Lumora
