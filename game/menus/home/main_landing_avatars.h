// Home's stage: the player's character, once for each mode, and the camera that flies from one to the other.
#pragma once
#include "engine/objects/scene.h"
#include "game/content/config/skins.h"

namespace engine {
class Animator;
class Camera;
class ParticleSystem;
}  // namespace engine

namespace Durazi {

class AvatarAnimator;
class BackgroundGlobeParticleSystem;
class HandBallManager;
class KeyPoses;
class ModeSelectionV2CharacterController;

class MainLandingViewAvatarModels final : public engine::Component {
public:
    engine::Ref<ModeSelectionV2CharacterController> characters;
    float duration = 0.75f;  // seconds of a flight
    engine::Ref<engine::Camera> avatarCamera;
    engine::Ref<engine::Node> cameraFade, hill;  // the evening behind the stage, and its ground
    engine::Ref<BackgroundGlobeParticleSystem> catchParticleSystems, slashParticleSystems;
    engine::Ref<engine::Node> slashCameraTransform, catchCameraTransform;          // where it sees the character,
    engine::Ref<engine::Node> slashCameraExitTransform, catchCameraExitTransform;  // and where it leaves to

    void PlayInitAnimation(GameModeType mode);  // is there at once
    // A flight begins wherever the one before has got to.
    engine::Task<> PlayToModeAnimation(GameModeType mode, bool animate = true);
    engine::Task<> PlayExitAnimation(GameModeType mode, bool animate = true);
    void SetAvatars(AvatarType type);
    engine::Node& GetStageTransform(GameModeType mode) const;

    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;

private:
    engine::Task<> PlayCameraAnimation(engine::Ref<engine::Node> target, float seconds);
    engine::Task<> CameraFadeLayerAnimation(bool isExit, float seconds);

    float fade_ = 1;
    int flights_ = 0;
};

// A character with hands and dances of its own.
class MainLandingViewAvatar final : public engine::Component {
public:
    engine::Ref<AvatarAnimator> director;
    engine::Asset<KeyPoses> catchTimeline, slashTimeline;
    engine::Ref<HandBallManager> leftHandBallManager, rightHandBallManager;
    GameModeType gameModeType = GameModeType::Slash;
    void Fields(engine::FieldList&) override;

    void Initialize(GameModeType aGameModeType);
};

// Dances a copy, so that changing its timeline moves nobody else.
class MainLandingViewAvatarConfig final : public engine::Component {
public:
    engine::Ref<AvatarAnimator> director;
    void Fields(engine::FieldList&) override;

    void Initialize(const KeyPoses& timelineTemplate);
};

// A note on the stage. The timeline shows it for a while; then it comes, and bursts when the character hits it.
class MainLandingViewTarget final : public engine::Component {
public:
    engine::Ref<engine::Animator> note, rings;
    engine::Ref<engine::ParticleSystem> sparks;
    std::string trigger;   // of the note's way
    float hitTime = 1.5f;  // seconds
    void Fields(engine::FieldList&) override;
    void OnEnable() override;
    void OnDisable() override { EndOwned(); }

private:
    engine::Task<> Play();
};

}  // namespace Durazi
