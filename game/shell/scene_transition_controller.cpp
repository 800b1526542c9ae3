#include "game/shell/scene_transition_controller.h"

template struct engine::Registered<Durazi::SceneTransitionController>;
