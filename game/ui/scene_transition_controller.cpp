#include "game/ui/scene_transition_controller.h"

template struct engine::Registered<Durazi::SceneTransitionController>;
