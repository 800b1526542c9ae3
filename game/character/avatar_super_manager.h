// One template serves wherever an avatar is shown: on the stages of the menus, in previews, and in a play, where it
// follows the player.
#pragma once
#include "engine/objects/scene.h"
#include "game/content/config/skins.h"

namespace engine {
class Light;
}

namespace Durazi {

class Avatar3dController;
class AvatarAnimator;
class BipedIKSolver;
class CharacterCoreController;
class HandBallManager;
class KeyPoses;
class StickManController;
struct PlaySettings;

enum class AvatarUsageType { LandingView, Preview, Gameplay };

class AvatarSuperManager final : public engine::Component {
public:
    static constexpr float slashGameAvatarWingspanFixedSize = 10, catchGameAvatarWingspanFixedSize = 10;  // metres

    engine::Ref<engine::Node> avatarWithIKAndKnobs, avatarContainer, avatarObject;
    engine::Ref<Avatar3dController> avatar3dController;
    engine::Ref<CharacterCoreController> characterCoreController;
    engine::Ref<BipedIKSolver> presetBipedIKSolver;
    int gameplayLayer = 0, gameplayHandBallLayer = 0, previewLayer = 0, previewHandBallLayer = 0, landingLayer = 0;

    engine::Ref<AvatarAnimator> avatarAnimator;
    engine::Asset<KeyPoses> catchLandingTimeline, slashLandingTimelineFlying, slashLandingTimelineStanding;
    engine::Asset<KeyPoses> gameplayIdleWithFlyingLegs, gameplayIdleWithoutFlyingLegs;

    engine::Asset<HandBallManager> leftHandBallTemplate, rightHandBallTemplate;
    engine::Ref<engine::Node> avatarLeftHandBallContainer, avatarRightHandBallContainer, gameplayLeftHandBallContainer,
        gameplayRightHandBallContainer;
    engine::Ref<StickManController> stickManController;

    engine::Asset<HatSkinConfig> hatSkinConfig;
    engine::Asset<FaceSkinConfig> faceSkinConfig;
    engine::Asset<AvatarMaterialConfig> avatarMaterialConfig;
    engine::Ref<engine::Node> hatAccessoryContainer, faceAccessoryContainer;  // without one nothing of its kind is worn
    std::vector<engine::Ref<engine::Light>> extraLighting;
    std::vector<engine::Ref<engine::Node>> objectsToDisableForGameplayAndPreview, objectsToEnableForGameplayAndPreview;

    // In the menus. Without `stickFigureConfig` nothing changes between avatar and stick figure.
    void Initialize(AvatarUsageType usageType, GameModeType gameModeType,
                    const engine::Property<int>* stickFigureConfig = nullptr);
    void InitializeForGameplay(GameModeType gameModeType, int playerIndex, const PlaySettings& settings);

    void FollowSkins(const engine::Property<HatSkinType>& hat, const engine::Property<FaceSkinType>& face);
    void UpdateHatSkin(HatSkinType type);  // the last one asked for is worn, once it is loaded
    void UpdateFaceSkin(FaceSkinType type);
    void EquipHatSkin(engine::Node& object) { Equip(hatAccessoryContainer, object); }
    void EquipFaceSkin(engine::Node& object) { Equip(faceAccessoryContainer, object); }

    bool ShouldUseFlyingPose() const { return gameModeType_ != GameModeType::Catch; }
    bool ShouldEnableExtraLighting() const { return avatarUsageType_ == AvatarUsageType::LandingView; }
    int GetLayer() const;

    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnEnable() override;

private:
    struct Worn {
        engine::Ref<engine::Node> object;
        int requests = 0;
    };
    static void Equip(const engine::Ref<engine::Node>& container, engine::Node& object);
    engine::Task<> Wear(Worn AvatarSuperManager::* kind, engine::Ref<engine::Node> container, TemplateAddress skin);
    void SetUp(AvatarUsageType usageType, GameModeType gameModeType);
    void SetUpHands();
    bool IsTurnedRound() const {  // to the viewer, as in a mirror
        return avatarUsageType_ == AvatarUsageType::Preview && gameModeType_ == GameModeType::Catch;
    }
    void SetUpLayers();
    engine::Asset<KeyPoses> Animation() const;

    AvatarUsageType avatarUsageType_ = AvatarUsageType::LandingView;
    GameModeType gameModeType_ = GameModeType::Slash;
    Worn hat_, face_;
};

}  // namespace Durazi
