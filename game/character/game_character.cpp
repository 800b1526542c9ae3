#include "game/character/game_character.h"

#include "game/character/avatar_super_manager.h"
#include "game/playerdata/play_settings.h"

template struct engine::Registered<Durazi::CharacterCoreController>;
template struct engine::Registered<Durazi::GameCharacterController>;

namespace Durazi {

// ---- on the avatar

void CharacterCoreController::Fields(engine::FieldList& f) {
    FIELDS(f, Optional(videoFrameRect), Optional(bodyPoseDetectionManager), playerIndex, playerControlCores,
           visibleOnAwake);
}
void CharacterCoreController::OnCreate() {
    Config();
    SetVisible(visibleOnAwake);
}
void CharacterCoreController::SetVisible(bool visible) {
    for (auto& control : playerControlCores) control->SetVisible(visible);
}
void CharacterCoreController::SetDetectionInfo(
    int newPlayerIndex, engine::Ref<Lumora::BodyPoseDetectionManager> newBodyPoseDetectionManager,
    engine::Ref<engine::Node> newVideoFrameRect) {
    playerIndex = newPlayerIndex;
    bodyPoseDetectionManager = newBodyPoseDetectionManager;
    videoFrameRect = newVideoFrameRect;
    Config();
}
void CharacterCoreController::Config() {
    for (auto& control : playerControlCores) {
        if (bodyPoseDetectionManager) {
            control->SetBodyPoseDetectionManager(bodyPoseDetectionManager);
            control->playerIndex = playerIndex;
        }
        if (videoFrameRect) control->videoFrameRect = videoFrameRect;
    }
}

// ---- in a play

void GameCharacterController::Fields(engine::FieldList& f) {
    FIELDS(f, videoFrameRect, avatarConfig);
}

void GameCharacterController::Initialize(int playerIndex,
                                         engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager,
                                         engine::Ref<GameSetup> gameSetupController) {
    playerIndex_ = playerIndex;
    bodyPoseDetectionManager_ = bodyPoseDetectionManager;
    lastSetupState_ = gameSetupController->GetSetupState();
    gameSetupController->SetupStateChanged.Add(*this, [this](GameSetupState, GameSetupState state) {
        lastSetupState_ = state;
        EnableElementsIfNeeded();
    });
}

engine::Task<> GameCharacterController::InitializeCharacter(GameModeType gameModeType, PlaySettings settings) {
    const PlaySettings::Look look = settings.looks.at(size_t(playerIndex_));
    const auto avatarTemplate = co_await avatarConfig->itemByType[look.avatar].LoadTemplate();
    auto& avatar = *engine::Instantiate(*avatarTemplate, GetNode()).Get<AvatarSuperManager>();
    avatar.InitializeForGameplay(gameModeType, playerIndex_, settings);
    avatar.UpdateHatSkin(look.hat);
    avatar.UpdateFaceSkin(look.face);
    characterCoreController_ = avatar.characterCoreController;
    characterCoreController_->SetDetectionInfo(playerIndex_, bodyPoseDetectionManager_, videoFrameRect);
    EnableElementsIfNeeded();
}

void GameCharacterController::SetManualToggle(bool isShown) {
    manualToggle_ = isShown;
    EnableElementsIfNeeded();
}

void GameCharacterController::EnableElementsIfNeeded() {
    const bool isPlaying =
        lastSetupState_ == GameSetupState::ActionSetupPage || lastSetupState_ == GameSetupState::PlayingPage;
    if (characterCoreController_) characterCoreController_->SetVisible(manualToggle_ && isPlaying);
}

}  // namespace Durazi
