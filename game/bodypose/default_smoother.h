// Takes the jitter out of the poses of a provider, and provides them to others.
#pragma once
#include "game/bodypose/body_pose_detection_manager.h"
#include "game/tracking/motion/filters.h"

namespace Lumora {

class BodyPoseDefaultSmoother final : public engine::Component, public IBodyPoseDetectionProvider {
public:
    enum class UpdateMode { PerFrame, PerFrameLate, PerPhysicsStep, UpstreamFrequency };

    void Fields(engine::FieldList&) override;
    void Loaded() override;  // a preset brings its own filter settings
    void OnStart() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnFixedUpdate() override;
    void OnDestroy() override;

    bool enable = true;  // off: poses pass as they are
    engine::Ref<IBodyPoseDetectionProvider> upstream;
    // In all but the last mode the latest poses are filtered and told again each time, until others come.
    UpdateMode updateMode = UpdateMode::PerFrame;
    bool timeScaleIndependent = false;
    OneEuroFilter::Preset filterPreset = OneEuroFilter::Preset::Default;
    OneEuroFilter::Settings filterSettings{1, 7, 1};

private:
    using NodeFilter = ComposedFilter2D<OneEuroFilter>;
    void ApplyFilterAndAnnounceResult();
    void PostProcess(BodyPoseDetection& detection);
    double GetTimestamp() const;

    std::optional<BodyPoseDetectionResult> lastResult_;
    std::map<std::pair<int, int>, NodeFilter> filters_;  // by player and node
    OneEuroFilter::Settings usedSettings_;
    double unscaledFixedTime_ = 0;
};

}  // namespace Lumora
