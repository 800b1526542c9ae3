#include "game/menus/home/main_landing_avatars.h"

#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/particles.h"
#include "game/character/key_poses.h"
#include "game/menus/home/mode_selection_stage.h"
#include "game/stage/hand_ball_manager.h"
#include "game/ui/widgets/background_globe.h"
#include "game/ui/widgets/small_widgets.h"

template struct engine::Registered<Durazi::MainLandingViewAvatarModels>;
template struct engine::Registered<Durazi::MainLandingViewAvatar>;
template struct engine::Registered<Durazi::MainLandingViewAvatarConfig>;
template struct engine::Registered<Durazi::MainLandingViewTarget>;

namespace Durazi {

static void RefuseUnknown(GameModeType mode) {
    if (mode != GameModeType::Catch && mode != GameModeType::Slash) throw std::out_of_range("mode");
}

void MainLandingViewAvatarModels::Fields(engine::FieldList& f) {
    FIELDS(f, characters, duration, avatarCamera, cameraFade, hill, catchParticleSystems, slashParticleSystems,
           slashCameraTransform, catchCameraTransform, slashCameraExitTransform, catchCameraExitTransform);
}
void MainLandingViewAvatarModels::OnCreate() {
    SceneObjectHelperExtension::SetLayerToAllChildren(GetNode(), GetNode().layer);
}
// The hill turns a little with the camera, so it is felt as ground and not as a picture.
void MainLandingViewAvatarModels::OnUpdate() {
    hill->rotation.y = .3f * std::remainder(avatarCamera->GetNode().rotation.y, 360.f);
}

// ---- flights

void MainLandingViewAvatarModels::PlayInitAnimation(GameModeType mode) {
    PlayToModeAnimation(mode, false).Forget();
}
engine::Task<> MainLandingViewAvatarModels::PlayToModeAnimation(GameModeType mode, bool animate) {
    RefuseUnknown(mode);
    const bool isCatch = mode == GameModeType::Catch;
    (isCatch ? slashParticleSystems : catchParticleSystems)->Kill();
    (isCatch ? catchParticleSystems : slashParticleSystems)->Revive();
    avatarCamera->SetEnabled(true);
    const float seconds = animate ? duration : 0;
    ++flights_;
    return WhenAll(PlayCameraAnimation(isCatch ? catchCameraTransform : slashCameraTransform, seconds),
                   CameraFadeLayerAnimation(false, seconds));
}
engine::Task<> MainLandingViewAvatarModels::PlayExitAnimation(GameModeType mode, bool animate) {
    RefuseUnknown(mode);
    catchParticleSystems->Kill();
    slashParticleSystems->Kill();
    const float seconds = animate ? duration : 0;
    const int flight = ++flights_;
    co_await WhenAll(
        PlayCameraAnimation(mode == GameModeType::Catch ? catchCameraExitTransform : slashCameraExitTransform, seconds),
        CameraFadeLayerAnimation(true, seconds));
    if (flight == flights_) avatarCamera->SetEnabled(false);  // nothing is left to be seen
}

// A newer flight takes over; the older one still ends in its time, for whoever waits for it.
engine::Task<> MainLandingViewAvatarModels::PlayCameraAnimation(engine::Ref<engine::Node> target, float seconds) {
    engine::Node& camera = avatarCamera->GetNode();
    const engine::vec3 from = camera.position, turn = camera.rotation, to = target->position;
    engine::vec3 way = target->rotation - turn;
    way -= 360.f * glm::round(way / 360.f);
    return Animate(camera, seconds,
                   [this, &camera, flight = flights_, from, turn, to, way](float part) {
                       if (flight != flights_) return;
                       camera.position = glm::mix(from, to, part);
                       camera.rotation = turn + way * part;
                   })
        .GetTask();
}
engine::Task<> MainLandingViewAvatarModels::CameraFadeLayerAnimation(bool isExit, float seconds) {
    return Animate(*this, seconds,
                   [this, flight = flights_, from = fade_, to = isExit ? 0.f : 1.f](float part) {
                       if (flight != flights_) return;
                       fade_ = glm::mix(from, to, part);
                       for (engine::Renderer* renderer : cameraFade->GetInTree<engine::Renderer>())
                           renderer->color.a = fade_;
                   })
        .GetTask();
}

void MainLandingViewAvatarModels::SetAvatars(AvatarType type) {
    characters->SetAvatar(type);
}
engine::Node& MainLandingViewAvatarModels::GetStageTransform(GameModeType mode) const {
    return characters->GetContainer(mode);
}

// ---- characters

void MainLandingViewAvatar::Fields(engine::FieldList& f) {
    FIELDS(f, director, catchTimeline, slashTimeline, leftHandBallManager, rightHandBallManager, gameModeType);
}
void MainLandingViewAvatar::Initialize(GameModeType aGameModeType) {
    gameModeType = aGameModeType;
    director->Play(gameModeType == GameModeType::Catch ? catchTimeline : slashTimeline);
    for (auto& ball : {leftHandBallManager, rightHandBallManager}) ball->SetGameMode(gameModeType, false);
}

void MainLandingViewAvatarConfig::Fields(engine::FieldList& f) {
    FIELDS(f, director);
}
void MainLandingViewAvatarConfig::Initialize(const KeyPoses& timelineTemplate) {
    director->Play(std::make_shared<KeyPoses>(timelineTemplate));
}

// ---- notes

void MainLandingViewTarget::Fields(engine::FieldList& f) {
    FIELDS(f, note, rings, sparks, trigger, hitTime);
}
void MainLandingViewTarget::OnEnable() {
    Play().Forget();
}
engine::Task<> MainLandingViewTarget::Play() {
    note->GetNode().SetActive(true);
    note->SetTrigger(trigger);
    co_await engine::Seconds(hitTime);
    note->GetNode().SetActive(false);
    rings->SetTrigger("Open");
    sparks->Play();
}

}  // namespace Durazi
