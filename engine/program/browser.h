// Opens any scene or template on its own: how everyone who changes a screen looks at it.
#pragma once
#include "engine/objects/library.h"

namespace engine {

// Replaces what the world shows. A template that needs a canvas or a camera to be seen gets one. Throws when there is
// no such scene.
void ShowScene(Library&, World&, const std::string& name);

}  // namespace engine
