#include "game/devtools/diagnostics/latency_auditor.h"

#include <numeric>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"
#include "game/tracking/camera/camera_frame_provider.h"
#include "game/tracking/detection_manager.h"
#include "game/tracking/latency_audit.h"
#include "game/tracking/numeric.h"

template struct engine::Registered<Lumora::LatencyAuditor>;

namespace Lumora {

constexpr int patch = 10;                          // pixels of the picture's middle, in both directions
constexpr double longest = 2000, resultStays = 3;  // milliseconds of a sample that counts; seconds

void LatencyAuditor::Fields(engine::FieldList& f) {
    FIELDS(f, flipRegion, toggleModeButton, latencyText, metricText, mode);
}

void LatencyAuditor::OnCreate() {
    toggleModeButton->clicked.Add(*this, [this] { ToggleMode(); });
}

void LatencyAuditor::OnEnable() {
    const auto managers = CvDetectionManager::All();
    detectionManager_ = managers.empty() ? nullptr : managers[0];
    if (detectionManager_)
        detectionManager_->captureCvDetection.Add(*this, [this](const std::shared_ptr<CvDetection>& detection) {
            if (mode != AuditMode::END_TO_END) return;
            HandleMetric(detectionManager_->processExternalDetection
                             ? detection->auditValue
                             : AuditUtils::CalculateAverageDifference(detection->processFrame, patch));
        });
    else
        engine::LogWarning("CvDetectionManager not found. Latency auditor would not work.");

    const auto providers = GetNode().GetWorld()->Root().GetInTree<CameraFrameProvider>();
    cameraFrameProvider_ = providers.empty() ? nullptr : engine::Ref<CameraFrameProvider>(*providers[0]);
    if (!cameraFrameProvider_) engine::LogWarning("CameraFrameProvider not found. Latency auditor would not work.");
    Begin();
}

void LatencyAuditor::OnDisable() {
    if (detectionManager_) detectionManager_->captureCvDetection.Remove(*this);
    if (cameraFrameProvider_) {
        cameraFrameProvider_->cameraFrameReceived.Remove(*this);
        cameraFrameProvider_->WaitForHandlers();
    }
    detectionManager_ = nullptr;
    cameraFrameProvider_ = nullptr;
}

void LatencyAuditor::ToggleMode() {
    mode = mode == AuditMode::END_TO_END ? AuditMode::GLASS_TO_GLASS : AuditMode::END_TO_END;
    Begin();
}

void LatencyAuditor::Begin() {
    const bool isGlassToGlass = mode == AuditMode::GLASS_TO_GLASS;
    if (cameraFrameProvider_) {
        cameraFrameProvider_->cameraFrameReceived.Remove(*this);
        cameraFrameProvider_->WaitForHandlers();
        if (isGlassToGlass)
            cameraFrameProvider_->cameraFrameReceived.Add(*this, [this](const cv::Mat& frame) { HandleFrame(frame); });
    }
    if (isGlassToGlass && detectionManager_ && detectionManager_->processExternalDetection)
        engine::LogWarning("G2G Latency auditing not support for remote detection");
    ++run_;
    newest_.reset();
    isHandling_ = false;
    showsRed_ = true;
    flipRegion->color = {1, 0, 0, 1};
    lastFlip_.reset();
    latencyList_.clear();
    metricText->text.clear();
    latencyText->text = isGlassToGlass ? "G2G mode (w/o Pose): -" : "E2E mode (w/ Pose): -";
}

// ---- samples

void LatencyAuditor::HandleFrame(const cv::Mat& frame) {
    HandleMetric(AuditUtils::CalculateAverageDifference(frame, patch));
}

void LatencyAuditor::HandleMetric(int metric) {
    if (isHandling_.exchange(true)) return;
    std::lock_guard lock(mutex_);
    newest_ = {metric, engine::CurrentClock().SteadySeconds()};
}

void LatencyAuditor::OnUpdate() {
    std::optional<Sample> sample;
    {
        std::lock_guard lock(mutex_);
        sample = std::exchange(newest_, std::nullopt);
    }
    if (sample) HandleResult(*sample).Forget();
}

void LatencyAuditor::Flip(double time) {
    if (lastFlip_) {
        const double latency = (time - *lastFlip_) * 1000;
        if (latency > longest)
            latencyList_.clear();  // something was lost on the way
        else
            latencyList_.push_back(latency);
    }
    lastFlip_ = time;
    showsRed_ = !showsRed_;
    flipRegion->color = showsRed_ ? engine::vec4(1, 0, 0, 1) : engine::vec4(0, 0, 1, 1);
}

engine::Task<> LatencyAuditor::HandleResult(Sample sample) {
    const int run = run_;
    if (showsRed_ ? sample.metric > 0 : sample.metric < 0) Flip(sample.time);
    if (latencyList_.size() >= latencyLimit) {
        latencyText->text = ResultText();
        latencyList_.clear();
        co_await engine::UnscaledSeconds(resultStays);
        if (run != run_) co_return;
        lastFlip_.reset();
    }
    metricText->text = engine::Format("Color: {0}", sample.metric);
    co_await engine::EndOfFrame();
    if (run == run_) isHandling_ = false;
}

std::string LatencyAuditor::ResultText() const {
    const double average = BasicUtils::Average(latencyList_);
    const double squares = std::transform_reduce(latencyList_.begin(), latencyList_.end(), 0., std::plus(),
                                                 [&](double each) { return (each - average) * (each - average); });
    return engine::Format("[{0}] avg: {1} ms, std: {2} ms", mode == AuditMode::END_TO_END ? "E2E" : "G2G",
                          BasicUtils::ToString(average, 0),
                          BasicUtils::ToString(std::sqrt(squares / double(latencyList_.size())), 0));
}

}  // namespace Lumora
