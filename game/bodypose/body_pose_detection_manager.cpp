#include "game/bodypose/body_pose_detection_manager.h"

#include "engine/base/log.h"
#include "game/bodypose/dewarp_calculator.h"
#include "game/tracking/camera/frame_provider.h"
#include "game/tracking/framing/game_viewport.h"

template struct engine::Registered<Lumora::BodyPoseDetectionManager>;

namespace Lumora {

BodyPoseDetectionManager::BodyPoseDetectionManager() {
    name = "Body Pose";
}

void BodyPoseDetectionManager::Fields(engine::FieldList& f) {
    CvDetector::Fields(f);
    FIELDS(f, Optional(coreDetectionManager), poseScaleLevel, maxPoseDetectionFps, autoFlipAsFrontFacingPose,
           trackingConfig, Optional(finalPostProcessor), detectionViewportControllerConfig, enableDewarpEngine,
           engineNetModel, Optional(posePostProcessor));
}

void BodyPoseDetectionManager::OnCreate() {
    // Shared by all scenes, so that what one has learnt of the players serves the next.
    static const auto dewarpCalculator = std::make_shared<DewarpCalculator>();

    if (!coreDetectionManager) return;
    coreDetectionManager->AddDetector(*this);
    coreDetectionManager->receivedDataPacket.Add(
        *this, [this](const DataPacket& packet) { ProcessDataPacketIfNeeded(packet); });
    if (enableDewarpEngine) coreDetectionManager->SetDewarpCalculator(dewarpCalculator);
    OnUpdate();
}

void BodyPoseDetectionManager::OnDestroy() {
    if (coreDetectionManager) {
        coreDetectionManager->RemoveDetector(*this);
        coreDetectionManager->receivedDataPacket.Remove(*this);
    }
    ReplaceEngine(nullptr);
}

void BodyPoseDetectionManager::OnUpdate() {
    std::lock_guard lock(mutex_);
    if (coreDetectionManager) numOfPlayers_ = coreDetectionManager->numOfPlayers;
    options_.maxPoseDetectionFps = maxPoseDetectionFps;
    options_.autoFlipAsFrontFacingPose = autoFlipAsFrontFacingPose;
    options_.trackingConfig = trackingConfig;
    renderSettings_ = renderSettings;
}

IBodyPoseDetectionProvider& BodyPoseDetectionManager::Processed() {
    return finalPostProcessor ? *finalPostProcessor : *this;
}

// ---- on the thread of the frames ----

void BodyPoseDetectionManager::ExecuteDetectionIfNeeded(const ProcessFrame& processFrame, bool shouldDoAsyncInference,
                                                        double curFrameTime) {
    if (!WasNeeded()) return;
    std::unique_lock lock(mutex_);
    const cv::Size size = processFrame.frame.size();
    if (!initializingDetectionEngine_ && PoseEngineInitializationIsNeeded(size)) {
        initializingDetectionEngine_ = true;
        engine::PostToMain([self = engine::Ref(*this), size] {
            if (self) self->InitializeEngine(size).Forget();
        });
    }
    const std::shared_ptr<BodyPoseDetectionEngine> poseEngine = detectionEngine_;
    BodyPoseDetectionEngine::Options options = options_;
    lock.unlock();
    if (!poseEngine) return;

    options.asyncInference = shouldDoAsyncInference;
    try {
        poseEngine->Process(processFrame, curFrameTime, options);
    } catch (const std::logic_error& error) {  // our own mistake: begin anew
        engine::LogError("BUG #309: Resetting detection engine because of exception caught: {0}", error.what());
        engine::PostToMain([self = engine::Ref(*this)] {
            if (self) self->Reload();
        });
    } catch (const std::exception& error) {
        engine::LogError("Ignored exception caught during detection: {0}", error.what());
    }
}

bool BodyPoseDetectionManager::PoseEngineInitializationIsNeeded(cv::Size frameSize) const {
    if (frameSize.area() == 0) return false;
    return !detectionEngine_ || detectionEngine_->numOfPlayers != numOfPlayers_ ||
           std::abs(detectionEngine_->frameWidthHeightRatio - double(frameSize.width) / frameSize.height) >= 0.01;
}

void BodyPoseDetectionManager::DrawOnFrame(cv::Mat& frame, bool displayFrameSpace) {
    std::unique_lock lock(mutex_);
    const std::shared_ptr<BodyPoseDetectionEngine> poseEngine = detectionEngine_;
    const DetectorRenderSettings settings = renderSettings_;
    lock.unlock();
    if (!settings.shouldRender) return;
    if (poseEngine)
        poseEngine->DrawOnDebugFrame(frame, settings.renderNodeSize, settings.renderLineThickness, displayFrameSpace);
    drawOnDebugFrame.Raise(frame, displayFrameSpace);
}

void BodyPoseDetectionManager::AddDebugLines(std::vector<std::string>& lines) {
    std::unique_lock lock(mutex_);
    const std::shared_ptr<BodyPoseDetectionEngine> poseEngine = detectionEngine_;
    const bool shouldRender = renderSettings_.shouldRender;
    lock.unlock();
    if (!shouldRender) return;
    if (poseEngine) poseEngine->AddDebugLines(lines);
    addDebugLines.Raise(lines);
}

// ---- on the main thread ----

engine::Task<> BodyPoseDetectionManager::InitializeEngine(cv::Size processFrameSize) {
    bool failed = false;
    try {
        GlobalOptions& options = GlobalOptions::Shared();
        const BodyPoseScale scale = options.forceBodyPoseScale.value_or(poseScaleLevel);
        requestedProcessFrameResolution = int(scale);
        bodyPoseDetectionConfig_ = BodyPoseDetectionConfig::Create();
        engine::LogInfo(
            "BodyPoseDetectionManager: processor={0} model={1} forceNeuralProcessor={2} forcePoseModel={3} "
            "dedicatedThread={4} parallelDecode={5}",
            engine::EnumName(bodyPoseDetectionConfig_.processorType), bodyPoseDetectionConfig_.bodyPoseModel,
            options.forceNeuralProcessor ? engine::EnumName(*options.forceNeuralProcessor) : "",
            options.forcePoseModel.value_or(""), options.runGpuPredictionOnDedicatedThread, options.parallelDecode);

        auto poseEngine = std::make_shared<BodyPoseDetectionEngine>(
            double(processFrameSize.width) / processFrameSize.height, bodyPoseDetectionConfig_, scale,
            coreDetectionManager ? coreDetectionManager->numOfPlayers : 1,
            coreDetectionManager ? coreDetectionManager->playerPositions : std::vector<engine::vec2>(),
            CvDetectionManager::GetGameViewportController());
        co_await poseEngine->Initialize(engineNetModel, createDetector);
        poseEngine->capturePoseDetection.Add(
            *this, [this](const std::shared_ptr<BodyPoseDetection>& detection) { HandlePoseDetection(detection); });
        bodyPoseDetectionViewportController_.Initialize(detectionViewportControllerConfig);
        ReplaceEngine(std::move(poseEngine));
        std::lock_guard lock(mutex_);
        options_.parallelDecode = options.parallelDecode;
    } catch (const std::exception& error) {
        engine::LogError("Body poses can't be detected: {0}. Trying again.", error.what());
        failed = true;
    }
    if (failed) co_await engine::UnscaledSeconds(1);
    std::lock_guard lock(mutex_);
    initializingDetectionEngine_ = false;
}

void BodyPoseDetectionManager::ReplaceEngine(std::shared_ptr<BodyPoseDetectionEngine> poseEngine) {
    {
        std::lock_guard lock(mutex_);
        detectionEngine_.swap(poseEngine);
    }
    if (!poseEngine) return;
    poseEngine->capturePoseDetection.Remove(*this);  // a detection may still be under way
    poseEngine->CleanUp();
}

void BodyPoseDetectionManager::Reload() {
    ReplaceEngine(nullptr);
}

void BodyPoseDetectionManager::HandlePoseDetection(const std::shared_ptr<BodyPoseDetection>& detection) {
    FrameProvider* frameProvider = coreDetectionManager ? coreDetectionManager->GetFrameProvider() : nullptr;
    if (frameProvider && detectionViewportControllerConfig.useDetectionViewport &&
        !coreDetectionManager->processExternalDetection)
        frameProvider->overrideProcessFrameCrop = bodyPoseDetectionViewportController_.GenerateProcessFrameCrop(
            *detection, CvDetectionManager::GetGameViewportController());

    latestBodyPoseDetection = detection;
    OnCaptureCvDetection(detection);
    if (!coreDetectionManager || CvDetectionManager::ShouldPauseEmittingDetection()) return;

    captureBodyPoseDetection.Raise(detection);
    if (!captureBodyPoseDetectionWithPostProcessing.IsEmpty() && posePostProcessor)
        captureBodyPoseDetectionWithPostProcessing.Raise(posePostProcessor->PostProcess(detection->Clone()));
    if (!captureAspectNormalizedDetection.IsEmpty()) {
        auto normalized = detection->Clone();
        BodyPoseNormalizer::Normalize(CoordinateSpace::AspectNormalize, *normalized);
        captureAspectNormalizedDetection.Raise({normalized, normalized});
    }
    captureGameViewportInput.Raise(detection);
}

void BodyPoseDetectionManager::ProcessDataPacketIfNeeded(const DataPacket& packet) {
    auto detection = std::make_shared<BodyPoseDetection>();
    detection->frameTime = engine::Frames().UnscaledTime();
    DataPacketReader reader(packet.buffer);
    detection->Read(reader);

    // A packet holds the players that were seen, each with the number of its player; and those of a recording have old
    // times, which whoever remembers the last seconds would ignore.
    PlayerPoses byPlayer(size_t(coreDetectionManager ? coreDetectionManager->numOfPlayers : 1));
    double newest = 0;
    for (auto& pose : detection->playerPoseByPlayerIndex) {
        if (pose->playerIndex < 0 || pose->playerIndex >= int(byPlayer.size())) continue;
        newest = std::max(newest, pose->frameTime);
        byPlayer[size_t(pose->playerIndex)] = pose;
    }
    if (newest > 0 && newest + packetTimeShift_ <= latestPacketTime_) {
        constexpr double usualInterval = 1. / 30;
        packetTimeShift_ = latestPacketTime_ + usualInterval - newest;
    }
    for (auto& pose : byPlayer)
        if (pose) pose->frameTime += packetTimeShift_;
    if (newest > 0) latestPacketTime_ = newest + packetTimeShift_;
    detection->playerPoseByPlayerIndex = std::move(byPlayer);
    HandlePoseDetection(detection);
}

}  // namespace Lumora
