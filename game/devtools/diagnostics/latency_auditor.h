// Measures by sight how late the camera is. A part of the screen changes between red and blue whenever the camera,
// which looks at it, sees the colour that it shows: the time from one change to the next is the delay of the whole
// pipeline.
#pragma once
#include <mutex>

#include "engine/objects/scene.h"

namespace cv {
class Mat;
}
namespace engine {
class Button;
class Graphic;
class Text;
}  // namespace engine

namespace Lumora {

class CameraFrameProvider;
class CvDetectionManager;

// Main thread, except where a comment says otherwise.
class LatencyAuditor final : public engine::Component {
public:
    enum class AuditMode { GLASS_TO_GLASS, END_TO_END };  // to the camera's picture; with the detectors' work
    static constexpr size_t latencyLimit = 30;            // samples of which a result is made

    engine::Ref<engine::Graphic> flipRegion;
    engine::Ref<engine::Button> toggleModeButton;
    engine::Ref<engine::Text> latencyText, metricText;
    AuditMode mode = AuditMode::END_TO_END;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    struct Sample {
        int metric;   // above 0: the camera sees red; below: blue
        double time;  // steady seconds
    };
    void ToggleMode();
    void Begin();                            // anew: red, without samples
    void HandleFrame(const cv::Mat& frame);  // the camera's worker
    void HandleMetric(int metric);           // any thread
    void Flip(double time);
    engine::Task<> HandleResult(Sample sample);
    std::string ResultText() const;

    engine::Ref<CvDetectionManager> detectionManager_;
    engine::Ref<CameraFrameProvider> cameraFrameProvider_;
    bool showsRed_ = true;
    std::optional<double> lastFlip_;   // steady seconds
    std::vector<double> latencyList_;  // milliseconds
    int run_ = 0;                      // counts up with each Begin

    std::atomic<bool> isHandling_ = false;  // a result; whatever is seen meanwhile is dropped
    std::mutex mutex_;
    std::optional<Sample> newest_;
};

}  // namespace Lumora
