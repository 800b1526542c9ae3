#include "game/shell/scene_transition_controller.h"

#include "engine/animation/feedback.h"
#include "engine/objects/library.h"
#include "engine/ui/canvas.h"
#include "game/shell/scene_transition_data_passer.h"

template struct engine::Registered<Durazi::SceneTransitionController>;

namespace Durazi {

void SceneTransitionController::Fields(engine::FieldList& f) {
    FIELDS(f, shouldAutoPlayEnterAnimation, hideCoverAnimator, showCoverAnimator, cover);
}
void SceneTransitionController::OnCreate() {
    cover->SetActive(true);
}
void SceneTransitionController::OnStart() {
    if (shouldAutoPlayEnterAnimation) HideCover(true, 1).Forget();
}

engine::Task<> SceneTransitionController::ShowCover(bool animate) {
    IsShowingCover = true;
    if (animate) {
        co_await showCoverAnimator->Play();
    } else {
        cover->Get<engine::CanvasGroup>()->alpha = 1;
        cover->SetActive(true);
    }
}
engine::Task<> SceneTransitionController::ShowCover(bool animate, float durationMultiplier) {
    IsShowingCover = true;
    return showCoverAnimator->Play({.animate = animate, .durationMultiplier = durationMultiplier});
}
engine::Task<> SceneTransitionController::ShowCoverIfNotShowing(bool animate, float durationMultiplier) {
    if (!IsShowingCover) co_await ShowCover(animate, durationMultiplier);
}
engine::Task<> SceneTransitionController::HideCover(bool animate, float durationMultiplier) {
    co_await hideCoverAnimator->Play({.animate = animate, .durationMultiplier = durationMultiplier});
    IsShowingCover = false;
}

engine::Task<engine::Ref<engine::Node>> SceneLoaderUtils::LoadSceneAsync(const std::string& sceneName) {
    return SceneTransitionDataPasser::Instance()->GetNode().GetWorld()->Load(
        engine::Content().Load<engine::Node>(sceneName));
}

}  // namespace Durazi
