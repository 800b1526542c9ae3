// Stands in for the ears of a player: which sounds of a play come through its song?
#pragma once
#include "engine/sound/sound.h"

// In per cent of the sounds on the beat of notes, and of those that tell of a miss.
struct Heard {
    float notes = 0, misses = 0;
};

// To the last play, whose own song was silent.
Heard Listen(const engine::Clip& song);
