// Owns body tracking in a scene with a camera pipeline, and publishes what it finds. Main thread, except where a
// comment says otherwise.
#pragma once
#include "game/bodypose/body_pose_detection_engine.h"
#include "game/bodypose/detection_viewport.h"
#include "game/tracking/detection_manager.h"

namespace Lumora {

using BodyPoseDetectionPointer = std::shared_ptr<const BodyPoseDetection>;  // nobody changes what all are told

struct BodyPoseDetectionResult {
    BodyPoseDetectionPointer original, processed;
};

// Gives poses in units of the frame's height, y up.
class IBodyPoseDetectionProvider {
public:
    virtual ~IBodyPoseDetectionProvider() = default;
    engine::Event<const BodyPoseDetectionResult&> captureAspectNormalizedDetection;
};

// A stage that changes detections before the game sees them. It may change its argument and answer with it.
class PosePostProcessor : public engine::Component {
public:
    virtual std::shared_ptr<BodyPoseDetection> PostProcess(std::shared_ptr<BodyPoseDetection> poseDetection) = 0;
};

class BodyPoseDetectionManager final : public CvDetector,
                                       public IBodyPoseDetectionProvider,
                                       public IGameViewportCompatible {
public:
    BodyPoseDetectionManager();
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;

    engine::Ref<CvDetectionManager> coreDetectionManager;
    BodyPoseScale poseScaleLevel = BodyPoseScale::Level144;
    float maxPoseDetectionFps = 30;
    bool autoFlipAsFrontFacingPose = false;
    PlayerTrackingConfig trackingConfig;
    engine::Ref<IBodyPoseDetectionProvider> finalPostProcessor;  // the last stage behind this manager
    BodyPoseDetectionViewportController::Config detectionViewportControllerConfig;
    bool enableDewarpEngine = true;
    std::string engineNetModel;  // for the processor ENGINE_NET
    engine::Ref<PosePostProcessor> posePostProcessor;
    BodyPoseDetectionEngine::CreateDetector createDetector = CreateBodyPoseDetector;  // tests bring their own

    // Each detection is told in this order. The first and the last are in pixels of the displayed picture.
    engine::Event<const BodyPoseDetectionPointer&> captureBodyPoseDetection;
    engine::Event<const BodyPoseDetectionPointer&> captureBodyPoseDetectionWithPostProcessing;
    // then captureAspectNormalizedDetection and captureGameViewportInput

    BodyPoseDetectionPointer latestBodyPoseDetection;
    const BodyPoseDetectionConfig& GetBodyPoseDetectionConfig() const { return bodyPoseDetectionConfig_; }
    // Where the final poses come from: the last stage, or this manager when there is none.
    IBodyPoseDetectionProvider& Processed();

    // Raised on the thread that produced the frame.
    engine::Event<cv::Mat&, bool> drawOnDebugFrame;
    engine::Event<std::vector<std::string>&> addDebugLines;
    void DrawOnFrame(cv::Mat& frame, bool displayFrameSpace) override;
    void AddDebugLines(std::vector<std::string>& lines) override;

    void ExecuteDetectionIfNeeded(const ProcessFrame& processFrame, bool shouldDoAsyncInference,
                                  double curFrameTime) override;
    void Reload() override;  // the next frame builds a new engine
    void ProcessDataPacketIfNeeded(const DataPacket& packet);

private:
    bool PoseEngineInitializationIsNeeded(cv::Size frameSize) const;  // with the lock held
    engine::Task<> InitializeEngine(cv::Size processFrameSize);
    void ReplaceEngine(std::shared_ptr<BodyPoseDetectionEngine> poseEngine);
    void HandlePoseDetection(const std::shared_ptr<BodyPoseDetection>& detection);

    BodyPoseDetectionConfig bodyPoseDetectionConfig_;
    BodyPoseDetectionViewportController bodyPoseDetectionViewportController_;

    double latestPacketTime_ = 0, packetTimeShift_ = 0;  // seconds

    // What the thread of the frames needs.
    std::mutex mutex_;
    std::shared_ptr<BodyPoseDetectionEngine> detectionEngine_;
    bool initializingDetectionEngine_ = false;
    int numOfPlayers_ = 1;
    BodyPoseDetectionEngine::Options options_;
    DetectorRenderSettings renderSettings_;
};

}  // namespace Lumora
