// The player's character in a play: made from the avatar that the player has chosen, and seen while they play.
#pragma once
#include "game/bodypose/pose_controls.h"
#include "game/content/config/skins.h"
#include "game/gameplay/control_managers.h"
#include "game/gameplay/game_setup.h"

namespace Durazi {

// On an avatar: hands what it has to know to everything in it that follows a pose.
class CharacterCoreController final : public engine::Component {
public:
    engine::Ref<engine::Node> videoFrameRect;
    engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager;
    int playerIndex = 0;
    std::vector<engine::Ref<Lumora::PlayerControlCore>> playerControlCores;
    bool visibleOnAwake = false;

    void SetVisible(bool visible);
    void SetDetectionInfo(int playerIndex, engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager,
                          engine::Ref<engine::Node> videoFrameRect);
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

private:
    void Config();
};

class GameCharacterController final : public PlayerCharacter {
public:
    engine::Ref<engine::Node> videoFrameRect;  // stands for the camera's picture
    engine::Asset<AvatarConfig> avatarConfig;

    void Initialize(int playerIndex, engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager,
                    engine::Ref<GameSetup> gameSetupController) override;
    engine::Task<> InitializeCharacter(GameModeType gameModeType, PlaySettings settings) override;
    void SetManualToggle(bool isShown) override;
    void EnableElementsIfNeeded();

    void Fields(engine::FieldList&) override;

private:
    int playerIndex_ = 0;
    engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager_;
    engine::Ref<CharacterCoreController> characterCoreController_;  // none until the avatar is there
    bool manualToggle_ = true;
    GameSetupState lastSetupState_ = GameSetupState::None;
};

}  // namespace Durazi
