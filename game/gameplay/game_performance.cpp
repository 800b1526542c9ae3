#include "game/gameplay/game_performance.h"

#include "engine/base/log.h"
#include "game/bodypose/body_pose_detection_manager.h"
#include "game/content/config/gameplay_config.h"
#include "game/content/edition_behaviour.h"
#include "game/gameplay/game_engine_manager.h"
#include "game/gameplay/game_life_cycle.h"
#include "game/gameplay/metrics_tracker.h"
#include "game/gameplay/performance_panel.h"
#include "game/playerdata/analytics_events.h"
#include "game/tracking/camera/camera_frame_provider.h"
#include "game/tracking/device_profile.h"
#include "game/tracking/global_options.h"

template struct engine::Registered<Durazi::PoseDetectorConfigurator>;
template struct engine::Registered<Durazi::GamePerformanceController>;
template struct engine::Registered<Durazi::GameAppSettingsController>;

namespace Durazi {

void PoseDetectorConfigurator::Fields(engine::FieldList& f) {
    FIELDS(f, engineNetConfig, gameEngineManager, bodyPoseDetectionManager);
}

void PoseDetectorConfigurator::OnCreate() {
    gameEngineManager->EnginesCreated.Add(*this, [this] { Configure(); });
}
void PoseDetectorConfigurator::Configure() {
    using enum Lumora::GenericDevicePerformance;
    struct Setting {
        Lumora::GenericDevicePerformance performance;
        float detectionsPerSecond;
    };
    static const std::map<DeviceCapabilityTier, Setting> settings{{DeviceCapabilityTier::Low, {Level1, 18}},
                                                                  {DeviceCapabilityTier::Median, {Level2, 20}},
                                                                  {DeviceCapabilityTier::High, {Level3, 20}},
                                                                  {DeviceCapabilityTier::VeryHigh, {Level3, 30}},
                                                                  {DeviceCapabilityTier::VeryLow, {Level1, 12}}};
    const auto tier = gameEngineManager->Settings().preference.deviceCapabilityTier;
    const auto setting = settings.find(tier);
    if (setting == settings.end()) throw std::out_of_range("deviceCapabilityTier: " + std::to_string(int(tier)));
    Lumora::Device::Config().genericDevicePerformance = setting->second.performance;
    bodyPoseDetectionManager->maxPoseDetectionFps = setting->second.detectionsPerSecond;
    if (!engineNetConfig.empty()) bodyPoseDetectionManager->engineNetModel = engineNetConfig;
}

void PoseDetectionUtils::ConfigTovikForGameplay(const GameplayConfig& gameplayConfig, const DebugSettings& switches) {
    if (!EditionBehaviour::UseMarvaneBehaviour()) return;
    using enum Lumora::BodyPoseScale;
    auto& options = Lumora::GlobalOptions::Shared();
    options.forcePoseModel = "mnv1_fuse3_int8";
    options.forceBodyPoseScale = gameplayConfig.numOfPlayers == 1 ? Level189
                                 : switches.use234For2P           ? Level234
                                                                  : Level207;
    engine::LogInfo("Use model: {0}", engine::EnumName(*options.forceBodyPoseScale));
}

void GamePerformanceController::Fields(engine::FieldList& f) {
    FIELDS(f, metricsTracker, gameLifeCycleController, bodyPoseDetectionManager, debugPerformancePanelTemplate);
}

void GamePerformanceController::OnCreate() {
    gameLifeCycleController->gameEngineManager->EnginesCreated.Add(*this, [this] {
        if (gameLifeCycleController->gameEngineManager->Settings().switches->showPerformanceData)
            engine::Instantiate(*debugPerformancePanelTemplate, GetNode()).Initialize(bodyPoseDetectionManager);
    });
    gameLifeCycleController->GameStarted.Add(*this, [this] { metricsTracker->StartTracking(); });
    gameLifeCycleController->GameEnded.Add(*this, [this](const std::shared_ptr<EndGameInfo>&) {
        metricsTracker->StopTracking();
        AnalyticsManagerPerformance::TrackGamePlayPerformanceStats(*metricsTracker, "end_of_game");
    });
}

void GameAppSettingsController::Fields(engine::FieldList& f) {
    FIELDS(f, cameraFrameProvider);
}
void GameAppSettingsController::OnCreate() {
    cameraFrameProvider->CameraPermissionInformationReceived.Add(*this,
                                                                 &AnalyticsManagerSetup::TrackSetupCameraPermission);
}

}  // namespace Durazi
