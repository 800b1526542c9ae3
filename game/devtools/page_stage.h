// Opens any scene or template on its own. It finds the game's services there, and a player who has played; a page of
// the menus also gets what they give it: a stack of views with the bar above it, the keys, and whatever it is told
// there.
#pragma once
#include "engine/objects/library.h"
#include "engine/objects/world.h"

namespace Durazi {

void OpenScene(engine::Library& library, engine::World& world, const std::string& name);

}  // namespace Durazi
