#include "game/setup/setup_ready_effect.h"

#include "engine/animation/animator.h"
#include "game/core/sfx_manager.h"

template struct engine::Registered<Durazi::SetupReadyEffectController>;

namespace Durazi {

void SetupReadyEffectController::Fields(engine::FieldList& f) {
    FIELDS(f, animator, animationDuration);
}

engine::Task<> SetupReadyEffectController::Play() {
    GetNode().SetActive(true);
    animator->SetTrigger("Play");
    SfxManager::Instance()->PlayDetectReady();
    co_await engine::Seconds(animationDuration);
}

}  // namespace Durazi
