// The program's frames: the system's events, the time that the sound clock says has passed, and a picture.
#pragma once
#include <deque>

namespace engine {

class World;

// Until App().Quit(). With a main window it draws there, else in memory, so that the same program runs anywhere.
void RunFrames(World&);

struct FrameTime {
    float whole, work;  // seconds from one frame to the next, and what the main thread did of them
};
const std::deque<FrameTime>& RecentFrames();  // some hundred, the newest last

}  // namespace engine
