#include "game/character/avatar_super_manager.h"

#include "engine/graphics/air.h"
#include "game/character/avatar_3d_controller.h"
#include "game/character/biped_ik_solver.h"
#include "game/character/game_character.h"
#include "game/character/stick_figure.h"
#include "game/playerdata/player_data_manager.h"
#include "game/stage/hand_ball_manager.h"
#include "game/ui/widgets/small_widgets.h"

template struct engine::Registered<Durazi::AvatarSuperManager>;

namespace Durazi {

using enum AvatarUsageType;
using SceneObjectHelperExtension::SetLayerToAllChildren;

void AvatarSuperManager::Fields(engine::FieldList& f) {
    FIELDS(f, avatarWithIKAndKnobs, avatarContainer, avatarObject, avatar3dController, characterCoreController,
           presetBipedIKSolver, gameplayLayer, gameplayHandBallLayer, previewLayer, previewHandBallLayer, landingLayer);
    FIELDS(f, avatarAnimator, catchLandingTimeline, slashLandingTimelineFlying, slashLandingTimelineStanding,
           gameplayIdleWithFlyingLegs, gameplayIdleWithoutFlyingLegs);
    FIELDS(f, leftHandBallTemplate, rightHandBallTemplate, avatarLeftHandBallContainer, avatarRightHandBallContainer,
           gameplayLeftHandBallContainer, gameplayRightHandBallContainer, stickManController);
    FIELDS(f, hatSkinConfig, faceSkinConfig, avatarMaterialConfig, Optional(hatAccessoryContainer),
           Optional(faceAccessoryContainer), extraLighting, objectsToDisableForGameplayAndPreview,
           objectsToEnableForGameplayAndPreview);
}

// The controller is on a child, so that it is created after this and finds its model.
void AvatarSuperManager::OnCreate() {
    avatar3dController->avatarModel = avatarContainer;
    avatar3dController->presetBipedIKSolver = presetBipedIKSolver;
}
void AvatarSuperManager::OnEnable() {
    if (avatarUsageType_ != Gameplay && avatarAnimator->keyPoses) avatarAnimator->Play(avatarAnimator->keyPoses);
}

// ---- its use

void AvatarSuperManager::Initialize(AvatarUsageType usageType, GameModeType gameModeType, int playerIndex,
                                    const engine::Property<int>* stickFigureConfig) {
    avatarUsageType_ = usageType;
    gameModeType_ = gameModeType;
    SetUpControllers();
    SetUpHands();
    avatarAnimator->Play(Animation());
    SetUpLayers();

    const bool isCatch = gameModeType == GameModeType::Catch;
    if (usageType != Gameplay || !isCatch)
        avatarObject->rotation = {avatarContainer->rotation.x, 0, avatarContainer->rotation.z};
    if (IsTurnedRound()) avatarWithIKAndKnobs->rotation.y = 180;
    if (usageType == LandingView) {
        stickManController->GetNode().SetActive(false);
        return;
    }
    for (auto& object : objectsToDisableForGameplayAndPreview) object->SetActive(false);
    for (auto& object : objectsToEnableForGameplayAndPreview) object->SetActive(true);
    avatarMaterialConfig->ReplaceMaterialsForGameplayAndPreview(*avatarObject, gameModeType);
    if (usageType == Preview)
        stickManController->InitializeForPreview(gameModeType, stickFigureConfig);
    else
        stickManController->InitializeForGameplay(gameModeType, playerIndex);
}

void AvatarSuperManager::SetUpControllers() {
    if (avatarUsageType_ != Gameplay) {  // only the animation moves the model
        avatar3dController->GetNode().SetActive(true);
        avatar3dController->SetEnabled(false);
        characterCoreController->SetEnabled(false);
        presetBipedIKSolver->SetEnabled(false);
        return;
    }
    const bool isSlash = gameModeType_ == GameModeType::Slash;
    avatar3dController->SetConfig(
        {.useMirroredDetection = isSlash,
         .useFlyingPose = ShouldUseFlyingPose(),
         .thighRotationAngle = PoseThighRotationAngle(),
         .fixedWingspan = isSlash ? slashGameAvatarWingspanFixedSize : catchGameAvatarWingspanFixedSize,
         .useFixedWingspan = true,
         // The chest of who stands upright is in the middle of the picture, 5 inches below where the poses have it.
         .lowered = isSlash ? 1.04f : 0});
}

void AvatarSuperManager::SetUpHands() {
    const bool isInGameplay = avatarUsageType_ == Gameplay;
    auto left = leftHandBallTemplate, right = rightHandBallTemplate;
    if (IsTurnedRound()) std::swap(left, right);  // aqua stays on the left
    for (auto& [ball, inMenus, inGameplay] :
         {std::tie(left, avatarLeftHandBallContainer, gameplayLeftHandBallContainer),
          std::tie(right, avatarRightHandBallContainer, gameplayRightHandBallContainer)})
        engine::Instantiate(*ball, isInGameplay ? *inGameplay : *inMenus).SetGameMode(gameModeType_, isInGameplay);
}

engine::Asset<KeyPoses> AvatarSuperManager::Animation() const {
    switch (avatarUsageType_) {
        case Gameplay:
            return ShouldUseFlyingPose() ? gameplayIdleWithFlyingLegs : gameplayIdleWithoutFlyingLegs;
        case Preview:
            if (gameModeType_ == GameModeType::Catch) return catchLandingTimeline;
            return ShouldUseFlyingPose() ? slashLandingTimelineFlying : slashLandingTimelineStanding;
        case LandingView:
            return gameModeType_ == GameModeType::Catch ? catchLandingTimeline : slashLandingTimelineStanding;
    }
    throw std::out_of_range("usageType");
}

int AvatarSuperManager::GetLayer() const {
    switch (avatarUsageType_) {
        case LandingView:
            return landingLayer;
        case Preview:
            return previewLayer;
        case Gameplay:
            return gameplayLayer;
    }
    throw std::out_of_range("usageType");
}

void AvatarSuperManager::SetUpLayers() {
    SetLayerToAllChildren(GetNode(), GetLayer());
    if (avatarUsageType_ == Preview) {
        for (auto& node : {avatarLeftHandBallContainer, avatarRightHandBallContainer})
            SetLayerToAllChildren(*node, previewHandBallLayer);
        SetLayerToAllChildren(stickManController->GetNode(), previewHandBallLayer);
    } else if (avatarUsageType_ == Gameplay) {
        for (auto& node : {gameplayLeftHandBallContainer, gameplayRightHandBallContainer})
            SetLayerToAllChildren(*node, gameplayHandBallLayer);
        SetLayerToAllChildren(stickManController->GetNode(), gameplayHandBallLayer);
    }
    for (auto& light : extraLighting) {
        light->layers = {GetLayer()};
        light->GetNode().SetActive(ShouldEnableExtraLighting());
    }
}

float AvatarSuperManager::PoseThighRotationAngle() const {
    if (!ShouldUseFlyingPose()) return 0;
    switch (PlayerDataManager::Instance()->PlayerPreference().slashPlayerViewConfig) {
        case PlayerPreference::SlashPlayerViewConfig::Near:
            return 0;
        case PlayerPreference::SlashPlayerViewConfig::Far:
            return 40;
    }
    throw std::out_of_range("slashPlayerViewConfig");
}

// ---- hats and faces

HatSkinType AvatarSuperManager::GetHatSkinTypeForPlayer(int playerIndex) {
    auto& player = *PlayerDataManager::Instance();
    return playerIndex == 1 ? player.PlayerPreference().hatTypeP2 : player.hatSkinType.Get();
}
FaceSkinType AvatarSuperManager::GetFaceSkinTypeForPlayer(int playerIndex) {
    auto& player = *PlayerDataManager::Instance();
    return playerIndex == 1 ? player.PlayerPreference().faceTypeP2 : player.faceSkinType.Get();
}

void AvatarSuperManager::LoadAndBindAllSkinsBasedOnP1Settings() {
    auto& player = *PlayerDataManager::Instance();
    if (hatAccessoryContainer)
        ForEach(*this, player.hatSkinType.Values(), [this](HatSkinType type) { UpdateHatSkin(type); }).Forget();
    if (faceAccessoryContainer)
        ForEach(*this, player.faceSkinType.Values(), [this](FaceSkinType type) { UpdateFaceSkin(type); }).Forget();
}
void AvatarSuperManager::LoadAllSkinsBasedOnPlayerIndex(int playerIndex) {
    if (hatAccessoryContainer) UpdateHatSkin(GetHatSkinTypeForPlayer(playerIndex));
    if (faceAccessoryContainer) UpdateFaceSkin(GetFaceSkinTypeForPlayer(playerIndex));
}
void AvatarSuperManager::UpdateHatSkin(HatSkinType type) {
    Wear(&AvatarSuperManager::hat_, hatAccessoryContainer, hatSkinConfig->itemByType[type].hatObject).Forget();
}
void AvatarSuperManager::UpdateFaceSkin(FaceSkinType type) {
    Wear(&AvatarSuperManager::face_, faceAccessoryContainer, faceSkinConfig->itemByType[type].faceObject).Forget();
}

// The old one stays until the new one is there, also when that can't be loaded.
engine::Task<> AvatarSuperManager::Wear(Worn AvatarSuperManager::* kind, engine::Ref<engine::Node> container,
                                        TemplateAddress skin) {
    Worn& worn = this->*kind;
    const int request = ++worn.requests;
    const auto skinTemplate = co_await LoadTemplate(skin);
    if (request != worn.requests) co_return;
    if (worn.object) worn.object->Destroy();
    worn.object = engine::Instantiate(*skinTemplate, *container);
    TransformExtension::ResetToLocalIdentity(*worn.object);
    SetLayerToAllChildren(*worn.object, GetLayer());
}

void AvatarSuperManager::Equip(const engine::Ref<engine::Node>& container, engine::Node& object) {
    if (!container) return;
    object.SetParent(*container);
    TransformExtension::ResetToLocalIdentity(object);
}

}  // namespace Durazi
