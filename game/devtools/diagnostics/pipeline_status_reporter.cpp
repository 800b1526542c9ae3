#include "game/devtools/diagnostics/pipeline_status_reporter.h"

#include "engine/program/pictures.h"
#include "game/tracking/detection_manager.h"
#include "game/tracking/numeric.h"
#include "game/tracking/profiler.h"
#include "game/tracking/runtime_status_bar.h"

template struct engine::Registered<Lumora::PipelineStatusReporter>;

namespace Lumora {

constexpr double forgetAfter = 3000;  // milliseconds without a detection

static void Show(std::string status) {
    if (RuntimeStatusBar::instance) RuntimeStatusBar::instance->pipelineStatus = std::move(status);
}
static Profile& PoseToFrame() {
    return ProfilerUtil::GetProfile("Pose2Frame");
}

void PipelineStatusReporter::Fields(engine::FieldList& f) {
    FIELDS(f, Optional(detectionManager));
}

void PipelineStatusReporter::OnEnable() {
    if (!detectionManager) detectionManager = GetNode().Get<CvDetectionManager>();
    if (detectionManager) detectionManager->captureCvDetection.Add(*this, [this](const auto&) { HandleDetection(); });
    engine::ShownPictures().shown.Add(*this, [this](const auto&) { HandlePicture(); });
}
void PipelineStatusReporter::OnStart() {
    for (CvDetector* detector : GetNode().GetWorld()->Root().GetInTree<CvDetector>(true))
        cvDetectors_.push_back(*detector);
}
void PipelineStatusReporter::OnDisable() {
    if (detectionManager) detectionManager->captureCvDetection.Remove(*this);
    engine::ShownPictures().shown.Remove(*this);
    isTiming_ = false;
    Show("");
}

void PipelineStatusReporter::HandleDetection() {
    if (std::exchange(isTiming_, true)) return;
    PoseToFrame().StartTimer();
    lastDetectionTime_ = BasicUtils::NowMs();
}

void PipelineStatusReporter::HandlePicture() {
    if (!std::exchange(isTiming_, false)) return;
    PoseToFrame().StopTimer();
    Show(engine::Format("C2P2F: {0}+{1}ms",
                        BasicUtils::ToString(ProfilerUtil::GetProfile("Camera2Pose").timeElapsed, 0),
                        BasicUtils::ToString(PoseToFrame().timeElapsed, 0)));
}

void PipelineStatusReporter::OnUpdate() {
    if (BasicUtils::NowMs() - lastDetectionTime_ > forgetAfter) Show("");
}

void PipelineStatusReporter::CyclePrimaryDetectorIndex() {
    if (!detectionManager || cvDetectors_.empty()) return;
    for (auto& detector : cvDetectors_)
        if (detector) detector->captureCvDetection.Remove(*detectionManager);
    primaryDetectorIndex_ = (primaryDetectorIndex_ + 1) % cvDetectors_.size();
    if (auto& primary = cvDetectors_[primaryDetectorIndex_])
        primary->captureCvDetection.Add(*detectionManager, [manager = detectionManager.Get()](const auto& detection) {
            manager->HandleCvDetection(detection);
        });
}

std::string PipelineStatusReporter::GetPrimaryDetectorName() const {
    if (primaryDetectorIndex_ >= cvDetectors_.size() || !cvDetectors_[primaryDetectorIndex_]) return {};
    return cvDetectors_[primaryDetectorIndex_]->GetName();
}

}  // namespace Lumora
