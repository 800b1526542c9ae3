/*
 * Registers the list assets with the engine, one explicit instantiation for each type of value.
 */
#include "game/core/list_config.h"

#include "engine/objects/scene.h"

template struct engine::Registered<Halix::Util::DoubleListConfig>;
template struct engine::Registered<Halix::Util::FloatListConfig>;
template struct engine::Registered<Halix::Util::IntListConfig>;
template struct engine::Registered<Halix::Util::StringListConfig>;
