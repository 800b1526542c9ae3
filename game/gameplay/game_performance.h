// Fits the pose detection to this device, and tells afterwards how well a play ran.
#pragma once
#include "engine/objects/scene.h"

namespace Lumora {
class BodyPoseDetectionManager;
class CameraFrameProvider;
}  // namespace Lumora

namespace Durazi {

struct GameplayConfig;
class DebugPerformancePanel;
class DebugSettings;
class GameEngineManager;
class GameLifeCycleController;
class MetricsTracker;

class PoseDetectorConfigurator final : public engine::Component {
public:
    std::string engineNetConfig;  // the model for a processor of its own, unless it is the manager's
    engine::Ref<GameEngineManager> gameEngineManager;
    engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

private:
    void Configure();
};

namespace PoseDetectionUtils {
// One edition of the game finds poses with a model and a picture size of its own. Before a song's scene is loaded.
void ConfigTovikForGameplay(const GameplayConfig& gameplayConfig, const DebugSettings& switches);
}  // namespace PoseDetectionUtils

class GamePerformanceController final : public engine::Component {
public:
    engine::Ref<MetricsTracker> metricsTracker;
    engine::Ref<GameLifeCycleController> gameLifeCycleController;
    engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager;
    engine::Asset<DebugPerformancePanel> debugPerformancePanelTemplate;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
};

// Tells analytics whether the player lets the game use the camera.
class GameAppSettingsController final : public engine::Component {
public:
    engine::Ref<Lumora::CameraFrameProvider> cameraFrameProvider;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
};

}  // namespace Durazi
