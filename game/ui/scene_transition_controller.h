// The cover over the whole screen while one scene makes way for another. So far nothing covers anything.
#pragma once
#include "engine/objects/scene.h"

namespace Durazi {

class SceneTransitionController final : public engine::Component {
public:
    engine::Task<> ShowCover(bool) { co_return; }  // animated or at once
};

}  // namespace Durazi
