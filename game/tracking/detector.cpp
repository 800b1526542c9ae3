#include "game/tracking/detector.h"

namespace Lumora {

void Detector::Fields(engine::FieldList& f) {
    FIELDS(f, name, shouldDetect, renderSettings);
}

void Detector::MakeExternalRequestForDetectionIfNeeded(Detector& requester) {
    RetractExternalRequestForDetectionIfNeeded(requester);
    externalDetectionRequesters_.push_back(requester);
}

void Detector::RetractExternalRequestForDetectionIfNeeded(Detector& requester) {
    std::erase_if(externalDetectionRequesters_, [&](auto& known) { return !known || known.Get() == &requester; });
}

bool Detector::HasExternalRequestsForDetection() const {
    return std::any_of(externalDetectionRequesters_.begin(), externalDetectionRequesters_.end(),
                       [](auto& requester) { return requester && requester->DetectionNeeded(); });
}

void Detector::OnCaptureCvDetection(std::shared_ptr<CvDetection> detection) {
    latestDetection = std::move(detection);
    captureCvDetection.Raise(std::shared_ptr(latestDetection));  // a handler may cause the next one
}

void CvDetector::Fields(engine::FieldList& f) {
    Detector::Fields(f);
    FIELDS(f, requestedProcessFrameResolution);
}

void CvDetector::SubmitMaxProcessFrameResRequest(std::vector<int>& requests) {
    wasNeeded_ = DetectionNeeded();
    if (wasNeeded_) requests.push_back(requestedProcessFrameResolution);
}

}  // namespace Lumora
