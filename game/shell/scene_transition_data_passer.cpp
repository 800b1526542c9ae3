#include "game/shell/scene_transition_data_passer.h"

template struct engine::Registered<Durazi::SceneTransitionDataPasser>;

namespace Durazi {

void SceneTransitionDataPasser::Fields(engine::FieldList& f) {
    FIELDS(f, Optional(presetSceneTransitionDataForTesting));
}
void SceneTransitionDataPasser::OnCreate() {
    Singleton::OnCreate();
    if (presetSceneTransitionDataForTesting) gameplayConfig = presetSceneTransitionDataForTesting->gameplayConfig;
}

}  // namespace Durazi
