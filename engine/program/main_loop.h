// The program's frames: the system's events, the time that the sound clock says has passed, and a picture.
#pragma once
namespace engine {

class World;

// Until App().Quit(). With a main window it draws there, else in memory, so that the same program runs anywhere.
void RunFrames(World&);

}  // namespace engine
