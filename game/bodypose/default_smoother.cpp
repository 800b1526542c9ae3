#include "game/bodypose/default_smoother.h"

template struct engine::Registered<Lumora::BodyPoseDefaultSmoother>;

namespace Lumora {

void BodyPoseDefaultSmoother::Fields(engine::FieldList& f) {
    FIELDS(f, enable, Optional(upstream), updateMode, timeScaleIndependent, filterPreset, filterSettings);
}

void BodyPoseDefaultSmoother::Loaded() {
    filterSettings = OneEuroFilterExtension::GetSettings(filterPreset).value_or(filterSettings);
}

void BodyPoseDefaultSmoother::OnStart() {
    if (!upstream) return;
    upstream->captureAspectNormalizedDetection.Add(*this, [this](const BodyPoseDetectionResult& result) {
        lastResult_ = result;
        if (updateMode == UpdateMode::UpstreamFrequency) ApplyFilterAndAnnounceResult();
    });
}

void BodyPoseDefaultSmoother::OnDestroy() {
    if (upstream) upstream->captureAspectNormalizedDetection.Remove(*this);
}

void BodyPoseDefaultSmoother::OnUpdate() {
    if (updateMode == UpdateMode::PerFrame) ApplyFilterAndAnnounceResult();
}

void BodyPoseDefaultSmoother::OnLateUpdate() {
    if (updateMode == UpdateMode::PerFrameLate) ApplyFilterAndAnnounceResult();
}

void BodyPoseDefaultSmoother::OnFixedUpdate() {
    unscaledFixedTime_ += engine::FrameLoop::fixedStep / engine::Frames().timeScale;
    if (updateMode == UpdateMode::PerPhysicsStep) ApplyFilterAndAnnounceResult();
}

double BodyPoseDefaultSmoother::GetTimestamp() const {
    const engine::FrameLoop& frames = engine::Frames();
    if (updateMode == UpdateMode::PerPhysicsStep) return timeScaleIndependent ? unscaledFixedTime_ : frames.FixedTime();
    return timeScaleIndependent ? frames.UnscaledTime() : frames.Time();
}

void BodyPoseDefaultSmoother::ApplyFilterAndAnnounceResult() {
    if (!lastResult_ || captureAspectNormalizedDetection.IsEmpty()) return;
    BodyPoseDetectionResult result = *lastResult_;
    if (enable) {
        auto filtered = result.processed->Clone();
        PostProcess(*filtered);
        result.processed = filtered;
    }
    captureAspectNormalizedDetection.Raise(result);
}

void BodyPoseDefaultSmoother::PostProcess(BodyPoseDetection& detection) {
    if (!(usedSettings_ == filterSettings)) {
        filters_.clear();
        usedSettings_ = filterSettings;
    }
    const float timestamp = float(GetTimestamp());
    for (int player = 0; player < detection.NumOfPlayers(); ++player) {
        auto& pose = detection.playerPoseByPlayerIndex[size_t(player)];
        if (!pose) continue;
        for (int index = 0; index < BodyPose::nodeNumber; ++index) {
            PoseNode& node = pose->bodyPose.nodes[size_t(index)];
            if (!node.isDetected) continue;
            auto& filter =
                filters_.try_emplace({player, index}, OneEuroFilter(filterSettings), OneEuroFilter(filterSettings))
                    .first->second;
            const engine::vec2 position = filter.Filter(node.x, node.y, timestamp);
            node.x = position.x, node.y = position.y;
        }
    }
}

}  // namespace Lumora
