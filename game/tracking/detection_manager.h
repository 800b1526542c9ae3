// The middle of the tracking pipeline: it runs the source of frames, hands every process frame to the detectors, shows
// the camera's picture and passes the detections on.
#pragma once
#include <mutex>

#include "engine/graphics/renderer.h"
#include "engine/ui/image.h"
#include "game/tracking/data_packet.h"
#include "game/tracking/developer_views.h"
#include "game/tracking/framing/dewarp.h"
#include "game/tracking/framing/framing.h"

namespace Lumora {

class CameraFrameProvider;
class DewarpController;
class DewarpTweener;
class FrameProvider;
class FrameViewportAdjuster;
class GameViewportController;
class VideoFrameProvider;

enum class DetectionPauseIntention { AppState, Camera, Application };

// A picture that is shown, and how.
struct FrameInformation {
    engine::Asset<engine::Texture> texture;
    bool shouldMirror = false, shouldInvert = false;
};

// Sends and receives detections as packets.
class IDataSocket {
public:
    virtual ~IDataSocket() = default;
    engine::Event<const DataPacket&> onDataPacketReady;
    virtual void ReceiveDataPacket(const DataPacket& packet) = 0;
};

class CoreDetectionManager : public engine::Component {
public:
    void Fields(engine::FieldList&) override;
    int numOfPlayers = 1;
    std::vector<engine::vec2> playerPositions;  // where each player is expected, in shares of the frame; may be empty
};

// Main thread, except where a comment says otherwise.
class CvDetectionManager : public CoreDetectionManager, public IDataSocket {
public:
    enum class FrameProviderType { Camera, VideoClip, VideoUrl };
    static constexpr int callOrder = -100;  // the sources read in the same frame what it wishes

    CvDetectionManager();
    ~CvDetectionManager() override;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnEnable() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDisable() override;
    void OnDestroy() override;

    static std::vector<engine::Ref<CvDetectionManager>> All();  // in order of creation

    // One of each in the running program.
    static GameViewportController& GetGameViewportController();
    static DewarpController& GetDewarpController();

    bool autoStart = true;
    FrameProviderType frameProviderType = FrameProviderType::Camera;  // see SetProviderType
    engine::Ref<CameraFrameProvider> cameraFrameProvider;
    engine::Ref<VideoFrameProvider> videoFrameProvider, videoUrlFrameProvider;
    GameViewportConfig gameViewportConfig;
    DynamicDewarpConfig dynamicDewarpConfig;
    int defaultProcessFrameResolution = 144;  // the least shorter edge of the process frame
    bool asyncInference = true;
    bool processExternalDetection = false;  // detections come as packets instead of from a source of frames

    // Where the picture is shown.
    engine::Ref<engine::RawImage> outputImage;
    OutputImageFitMode outputImageFitMode = OutputImageFitMode::None;
    engine::Ref<engine::MeshRenderer> renderer;
    // Shows the process frame with what the detectors draw and write on it, instead of the camera's picture.
    bool showDebugFrame = false, renderBasicDebugInfo = false, renderDebugText = false;

    // The developer's keys, see GlobalOptions::enableInternalFeatures.
    engine::Asset<FrameViewportAdjuster> viewportAdjusterTemplate;
    std::vector<InputKeySequence> viewportAdjusterTriggers;
    MachineViewConfig machineViewConfig;
    DetectionHudConfig detectionHudConfig;

    void StartRunning() { UnsetPauseIntention(DetectionPauseIntention::Application); }
    void StopRunning() { SetPauseIntention(DetectionPauseIntention::Application); }
    void SetPauseIntention(DetectionPauseIntention intention);
    void UnsetPauseIntention(DetectionPauseIntention intention);
    bool IsStarted() const { return isStarted_; }
    void SetProviderType(FrameProviderType type);  // only before detection starts
    FrameProvider* GetFrameProvider() const;       // null if the scene has none of this type
    double GetCurrentFrameTime() const;            // seconds since the manager started; any thread

    // Everything that a detector and the manager tell each other. A detector that is destroyed is taken out first: on
    // return no frame is with it any more.
    void AddDetector(CvDetector& detector);
    void RemoveDetector(CvDetector& detector);

    // Raised on the thread that produced the frame: of a camera a worker.
    engine::Event<const ProcessFrame&, bool /*shouldDoAsyncInference*/, double /*frameTime*/> captureProcessFrame;
    engine::Event<cv::Mat&, bool /*displayFrameSpace*/> drawOnDebugFrame;
    engine::Event<std::vector<std::string>&> addDebugLines;
    // Raised on the main thread. The first one once a frame: who wishes for which shorter edge of the process frame?
    engine::Event<std::vector<int>&> checkMaxProcessFrameResRequest;
    engine::Event<const FrameInformation&> captureCameraFrame;  // each picture that is shown
    DetectionEvent captureCvDetection;
    GameViewportInputEvent captureGameViewportInput;
    engine::Event<const DataPacket&> receivedDataPacket;
    engine::Event<> triggerCleanUp;  // the manager is going

    void HandleCvDetection(const std::shared_ptr<CvDetection>& detection);
    void ReceiveDataPacket(const DataPacket& packet) override { receivedDataPacket.Raise(packet); }
    void StartAutoTilt(bool tweening);
    void SetDewarpCalculator(std::shared_ptr<IDewarpCalculator> calculator);
    static bool ShouldPauseEmittingDetection();  // while the camera's first tilt settles

    void DisplayTexture(engine::Asset<engine::Texture> texture, bool shouldMirror, bool shouldInvert);
    // The framing of the players on a shown picture, whose default crop was `defaultProcessFrameCrop`.
    static cv::Rect GenerateGameViewportDebugRect(const cv::Rect& gameViewport, const cv::Rect& defaultProcessFrameCrop,
                                                  cv::Size textureSize, double resolutionRatio, bool forDebugFrame);

private:
    void StartDetection();
    void StopDetection();
    void InitializeFrameProvider();
    void LookForCamera();
    DynamicDewarpConfig& DewarpConfigWithOverride();
    void StartDewarpController();
    void HandleGameViewportTracking(bool isTracking);
    void UpdateGameViewport();
    void ShowViewportAdjusterIfNeeded();

    void CaptureProcessFrame(const ProcessFrame& processFrame);  // the frame's thread
    void DrawDebugFrame(const ProcessFrame& processFrame, double frameTime);
    void ShowDebugFrame();

    std::vector<DetectionPauseIntention> pauseIntentions_;
    bool isStarted_ = false;
    bool lacksCamera_ = false;  // that is why detections come from outside
    double startTime_ = 0;      // steady seconds
    std::unique_ptr<DewarpTweener> dewarpTweener_;

    // Between the frame's thread, which draws, and the main thread, which shows: the newest picture counts.
    struct DebugFrame {
        bool isWanted = false, withText = false, withBasicInfo = false;
        int shorterEdge = 0;
        cv::Mat picture;
        bool isNew = false;
    };
    std::mutex debugMutex_;
    DebugFrame debugFrame_;
    std::shared_ptr<engine::Texture> outTexture_, markedTexture_;
};

}  // namespace Lumora
