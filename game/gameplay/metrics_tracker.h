// How well a play runs: frames drawn and poses found in a second, the camera picture's size, memory.
#pragma once
#include "game/bodypose/body_pose_detection_manager.h"

namespace engine {
class Text;
}

namespace Durazi {

class PerfStats final : public engine::Component {
public:
    engine::Ref<engine::Text> label;
    double interval = 5;                               // seconds
    double LastFpsAvg() const { return lastFpsAvg_; }  // of the last full interval

    void Fields(engine::FieldList&) override;
    void OnStart() override;

private:
    double lastFpsAvg_ = 0, intervalTime_ = 0;  // seconds
    int intervalPictureCount_ = 0;
};

class MetricsTracker final : public engine::Component {
public:
    // In whole numbers a second. The least and the most are of all plays that were tracked.
    struct Rate {
        int average = 0, min = -1, max = -1;  // -1: there was no sample
        void Take();                          // the average is a sample
    };
    struct Memory {                          // MiB
        float allocated, reserved, managed;  // in use; all that may come into use; what the game's objects take
    };

    engine::Ref<PerfStats> renderingFPS;
    engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager;
    double detectionInterval = 5;  // seconds of detecting
    bool showLog = false;
    int logInterval = 5;  // seconds

    void StartTracking() { isTracking_ = true; }
    void StopTracking() { isTracking_ = false; }
    const Rate& Rendering() const { return rendering_; }
    const Rate& Detection() const { return detection_; }
    int FrameWidth() const { return frameWidth_; }
    int FrameHeight() const { return frameHeight_; }
    static Memory MemoryNow();

    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void OnUpdate() override;

private:
    void HandlePoseResult(const Lumora::BodyPoseDetection& detection);

    Rate rendering_, detection_;
    int frameWidth_ = 0, frameHeight_ = 0;
    double detectionIntervalFrameCount_ = 0, elapsedTime_ = 0;
    bool isTracking_ = false;
    std::optional<double> lastLogTime_;
};

namespace AnalyticsManagerPerformance {
void TrackGamePlayPerformanceStats(const MetricsTracker& metrics, const std::string& timestamp);
}

}  // namespace Durazi
