// Ties everything that follows a body to one player: controls, motion detectors, toggle states.
#pragma once
#include "engine/objects/scene.h"
#include "game/content/game_mode.h"

namespace Lumora {
class BodyPoseDetectionManager;
class CrazyMotionDetector;
class DirectionalMotionDetector;
class PlayerControlCore;
}  // namespace Lumora

namespace Durazi {

class CatchToggleStateManager;
class GameSetup;
class PlayerCameraController;
class SlashCameraSet;
class WheelController;
struct PlaySettings;

// Whom the player sees in their place, as far as a play knows them.
class PlayerCharacter : public engine::Component {
public:
    virtual void Initialize(int playerIndex, engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager,
                            engine::Ref<GameSetup> gameSetupController) = 0;
    virtual engine::Task<> InitializeCharacter(GameModeType gameModeType, PlaySettings settings) = 0;
    virtual void SetManualToggle(bool isShown) = 0;  // off: hidden also while the player plays
};

class PlayerGameControlManager : public engine::Component {
public:
    // None listed: all that are below its node.
    std::vector<engine::Ref<Lumora::PlayerControlCore>> playerControlCores;
    std::vector<engine::Ref<Lumora::DirectionalMotionDetector>> directionalMotionDetectors;
    engine::Ref<Lumora::CrazyMotionDetector> mainCrazyMotionDetector;  // the frantic notes listen to it
    std::vector<engine::Ref<Lumora::CrazyMotionDetector>> otherCrazyMotionDetectors;
    engine::Ref<PlayerCharacter> gameCharacterController;

    // In the frame in which it was created.
    virtual void Initialize(int playerIndex, engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager);
    virtual GameModeType GetGameMode() const = 0;

    void Fields(engine::FieldList&) override;
    void OnCreate() override;
};

class CatchPlayerGameControlManager final : public PlayerGameControlManager {
public:
    engine::Ref<CatchToggleStateManager> catchToggleStateManager;
    engine::Ref<WheelController> wheelController;

    void Initialize(int playerIndex, engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager) override;
    GameModeType GetGameMode() const override { return GameModeType::Catch; }
    void Fields(engine::FieldList&) override;
};

class SlashPlayerGameControlManager final : public PlayerGameControlManager {
public:
    engine::Ref<PlayerCameraController> playerCameraController;

    using PlayerGameControlManager::Initialize;
    // Without cameras nothing follows the player.
    void Initialize(int playerIndex, engine::Ref<SlashCameraSet> cameraSet,
                    engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager);
    GameModeType GetGameMode() const override { return GameModeType::Slash; }
    void Fields(engine::FieldList&) override;
};

}  // namespace Durazi
