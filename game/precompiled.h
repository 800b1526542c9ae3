// What many files of the game use and rarely changes. Each of these would cost every file that includes it up to a
// second.
#pragma once
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/storage.h"
#include "engine/input/input.h"
#include "engine/objects/library.h"
#include "engine/precompiled.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text.h"
#include "game/content/config/game_configs_manager.h"
#include "game/core/localization.h"
#include "game/playerdata/backend/cloud_records.h"
#include "game/playerdata/records/play_record.h"
#include "game/playerdata/records/reward_journey.h"
