// Opens any scene or template on its own. It finds the game's services there, and a player who has played; a page of
// the menus also gets what they give it: a stack of views with the bar above it, the keys, and whatever it is told
// there.
#pragma once
#include "engine/objects/library.h"
#include "engine/objects/world.h"

namespace Durazi {

// True for tools and samples with a `KeepsSettings {}`: they run on the data of whoever opens them, so what is set
// there is there at the next start, and in plays. All others get a made-up player, whom nobody keeps.
bool RunsOnOwnData(engine::Library& library, const std::string& scene);

void OpenScene(engine::Library& library, engine::World& world, const std::string& name);

}  // namespace Durazi
