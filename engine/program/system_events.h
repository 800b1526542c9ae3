// What the system tells the program: keys and pointer, focus, gamepads and sound devices that come and go.
#pragma once

namespace engine {

void TakeSystemEvents();  // once a frame, on the main thread

}  // namespace engine
