// Somebody who has played much.
#pragma once
#include "game/playerdata/records/song_record_data.h"

Durazi::SongRecordData BestsOf500Songs();  // with all their charts
