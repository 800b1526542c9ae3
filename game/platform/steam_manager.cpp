/*
 * Explicitly instantiates the engine's registration template for the store's manager.
 */
#include "game/platform/steam_manager.h"

template struct engine::Registered<Durazi::SteamManager>;
