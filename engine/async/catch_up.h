// After a slow picture the game catches up in short frames before the next one. Meanwhile the players danced on: each
// frame gets what other threads had posted by its time, and so notes are judged as on a fast machine.
#pragma once

namespace engine {

void CatchUp(double secondsPassed);  // runs the frames; the program calls it once for each picture
double SecondsBehind();              // that are left to the frames after this one

// Waits until the pool has nothing to do. Who runs frames by a clock of their own calls it before each one: then files
// are read while no time passes, and each run is the same.
void AwaitPool();

}  // namespace engine
