#include "game/playerdata/localization/string_table.h"

#include "engine/objects/scene.h"

template struct engine::Registered<Durazi::StringTable>;
