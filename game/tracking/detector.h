// What every detector is to the frame pipeline, and what every detection carries.
#pragma once
#include <atomic>

#include "engine/objects/scene.h"
#include "game/tracking/process_frame.h"

namespace Lumora {

// The base of every detection result.
class CvDetection {
public:
    virtual ~CvDetection() = default;
    cv::Mat processFrame;  // the picture it was computed from
    ProcessFrame::TransformInfo transformInfo;
    double frameTime = 0;       // seconds since the detection manager started
    engine::vec2 frameSize{0};  // of the frame that its coordinates refer to
    int auditValue = 0;         // latency-audit colour, filled by the detection manager when that option is on

    const ProcessFrame::TransformInfo& GetProcessFrameTransformInfo() const { return transformInfo; }
};
using DetectionEvent = engine::Event<const std::shared_ptr<CvDetection>&>;

// Draws and writes on the debug frame, on the thread that produced the frame.
class IDebugFrameDrawer {
public:
    virtual ~IDebugFrameDrawer() = default;
    virtual void DrawOnFrame(cv::Mat& frame, bool displayFrameSpace) = 0;
    virtual void AddDebugLines(std::vector<std::string>& lines) = 0;
};

struct DetectorRenderSettings {
    bool shouldRender = false;
    int renderLineThickness = 0, renderNodeSize = 0;
    void Fields(engine::FieldList& f) { FIELDS(f, shouldRender, renderLineThickness, renderNodeSize); }
};

// Main thread, except where a comment says otherwise.
class Detector : public engine::Component, public IDebugFrameDrawer {
public:
    void Fields(engine::FieldList&) override;
    void DrawOnFrame(cv::Mat&, bool) override {}
    void AddDebugLines(std::vector<std::string>&) override {}

    std::string name;
    bool shouldDetect = false;  // wanted on its own account
    DetectorRenderSettings renderSettings;
    DetectionEvent captureCvDetection;  // each new detection
    std::shared_ptr<CvDetection> latestDetection;

    const std::string& GetName() const { return name; }
    bool DetectionNeeded() const { return shouldDetect || HasExternalRequestsForDetection(); }

    // Other detectors that need this one's results; also when only somebody else needs theirs.
    void MakeExternalRequestForDetectionIfNeeded(Detector& requester);
    void RetractExternalRequestForDetectionIfNeeded(Detector& requester);
    bool HasExternalRequestsForDetection() const;

    void OnCaptureCvDetection(std::shared_ptr<CvDetection> detection);  // keeps it and tells everybody

private:
    std::vector<engine::Ref<Detector>> externalDetectionRequesters_;
};

// Analyses process frames.
class CvDetector : public Detector {
public:
    void Fields(engine::FieldList&) override;
    int requestedProcessFrameResolution = 0;  // pixels of the process frame's shorter edge

    // Called on the thread that produced the frame, one call at a time. The frame's pixels are valid during the call
    // only. `curFrameTime`: seconds since the detection manager started.
    virtual void ExecuteDetectionIfNeeded(const ProcessFrame& processFrame, bool shouldDoAsyncInference,
                                          double curFrameTime) = 0;
    virtual void Reload() {}

    // Once a frame: adds its wish if it is needed, and remembers for the other threads whether it is.
    void SubmitMaxProcessFrameResRequest(std::vector<int>& requests);
    bool WasNeeded() const { return wasNeeded_; }  // in the latest frame; any thread

private:
    std::atomic<bool> wasNeeded_ = false;
};

// Works on the results of other detectors.
class ActionDetector : public Detector {
public:
    bool hasNewInputData = false;
    void SetNewInputDataFlag(const std::shared_ptr<CvDetection>&) { hasNewInputData = true; }
};

}  // namespace Lumora
