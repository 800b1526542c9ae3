#include "game/character/foot_light.h"

#include "engine/graphics/renderer.h"
#include "game/character/key_poses.h"
#include "game/gameplay/camera_sets.h"
#include "game/gameplay/control_managers.h"
#include "game/gameplay/game_engine.h"

template struct engine::Registered<Durazi::FootLight>;

namespace Durazi {

using engine::vec3;

void FootLight::Fields(engine::FieldList& f) {
    FIELDS(f, player, light, isLeft);
}

bool FootLight::IsSeen() {
    const auto& place = player->GetPlayerGameControlManager().gameCharacterController;
    if (!character_ && place) {
        // It comes below this one. All of the player's nodes are many more, and a play without a character goes on
        // asking.
        const auto found = place->GetNode().GetInTree<AvatarAnimator>();
        if (!found.empty()) character_ = *found[0];
    }
    return character_ && character_->IsActiveAndEnabled() && player->GetCameraSet().avatarCamera->IsActiveAndEnabled();
}

void FootLight::OnLateUpdate() {
    const CameraSet& cameras = player->GetCameraSet();
    light->SetEnabled(IsSeen());
    if (!light->IsEnabled()) return;

    const BodyRig& rig = character_->Rig();
    const BodyRig::Bone foot = isLeft ? BodyRig::LeftFoot : BodyRig::RightFoot;
    const engine::Node& model = character_->GetNode();
    const vec3 sole = model.WorldToLocal(rig[foot].WorldPosition()) - vec3(0, rig.AtRest(foot).y, 0);
    const engine::vec2 onScreen(cameras.avatarCamera->WorldToScreen(model.LocalToWorld(sole)));

    const vec3 eye = cameras.backgroundCamera->GetNode().WorldPosition(),
               way = cameras.backgroundCamera->ScreenToWorld({onScreen, 1}) - eye;
    const bool isOnGround = way.y < -0.01f;
    light->SetEnabled(isOnGround);
    if (isOnGround) GetNode().SetWorldPosition(eye - way * (eye.y / way.y));
}

}  // namespace Durazi
