// Tells the status bar how long a camera frame takes to its pose, and from there to the picture that shows it.
// It also chooses the detector whose detections the detection manager passes on.
#pragma once
#include "engine/objects/scene.h"

namespace Lumora {

class CvDetectionManager;
class CvDetector;

class PipelineStatusReporter final : public engine::Component {
public:
    engine::Ref<CvDetectionManager> detectionManager;  // none: the one on its own node
    void Fields(engine::FieldList&) override;
    void OnEnable() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDisable() override;

    // All detectors are heard until the first call, from then on only the chosen one.
    void CyclePrimaryDetectorIndex();
    std::string GetPrimaryDetectorName() const;  // empty: there is none

private:
    void HandleDetection();
    void HandlePicture();

    std::vector<engine::Ref<CvDetector>> cvDetectors_;
    size_t primaryDetectorIndex_ = 0;
    bool isTiming_ = false;
    double lastDetectionTime_ = 0;  // milliseconds
};

}  // namespace Lumora
