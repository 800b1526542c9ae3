#include "game/gameplay/control_managers.h"

#include "game/bodypose/motion_detectors.h"
#include "game/bodypose/pose_controls.h"
#include "game/gameplay/body_toggle_states.h"
#include "game/gameplay/camera_sets.h"
#include "game/gameplay/player_camera.h"
#include "game/gameplay/wheel.h"

template struct engine::Registered<Durazi::CatchPlayerGameControlManager>;
template struct engine::Registered<Durazi::SlashPlayerGameControlManager>;

namespace Durazi {

void PlayerGameControlManager::Fields(engine::FieldList& f) {
    FIELDS(f, playerControlCores, directionalMotionDetectors, Optional(mainCrazyMotionDetector),
           otherCrazyMotionDetectors, Optional(gameCharacterController));
}

void PlayerGameControlManager::OnCreate() {
    auto collect = [this]<class T>(std::vector<engine::Ref<T>>& list) {
        if (!list.empty()) return;
        for (T* found : GetNode().GetInTree<T>(true)) list.push_back(*found);
    };
    collect(playerControlCores);
    collect(directionalMotionDetectors);
    collect(otherCrazyMotionDetectors);
}

void PlayerGameControlManager::Initialize(int playerIndex,
                                          engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager) {
    for (auto& control : playerControlCores) {
        control->SetBodyPoseDetectionManager(bodyPoseDetectionManager);
        control->playerIndex = playerIndex;
    }
    auto bind = [&](Lumora::PlayerMotionDetector& detector) {
        detector.bodyDetector = bodyPoseDetectionManager;
        detector.playerIndex = playerIndex;
    };
    for (auto& detector : directionalMotionDetectors) bind(*detector);
    for (auto& detector : otherCrazyMotionDetectors) bind(*detector);
    if (mainCrazyMotionDetector) bind(*mainCrazyMotionDetector);
}

void CatchPlayerGameControlManager::Fields(engine::FieldList& f) {
    PlayerGameControlManager::Fields(f);
    FIELDS(f, Optional(catchToggleStateManager), Optional(wheelController));
}

void CatchPlayerGameControlManager::Initialize(int playerIndex,
                                               engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager) {
    PlayerGameControlManager::Initialize(playerIndex, bodyPoseDetectionManager);
    if (!catchToggleStateManager) return;
    catchToggleStateManager->bodyPoseDetectionManager = bodyPoseDetectionManager;
    catchToggleStateManager->playerIndex = playerIndex;
}

void SlashPlayerGameControlManager::Fields(engine::FieldList& f) {
    PlayerGameControlManager::Fields(f);
    FIELDS(f, Optional(playerCameraController));
}

void SlashPlayerGameControlManager::Initialize(int playerIndex, engine::Ref<SlashCameraSet> cameraSet,
                                               engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager) {
    Initialize(playerIndex, bodyPoseDetectionManager);
    if (!playerCameraController) return;
    if (cameraSet) playerCameraController->Initialize(bodyPoseDetectionManager, cameraSet, playerIndex);
    playerCameraController->GetNode().SetActive(bool(cameraSet));
}

}  // namespace Durazi
