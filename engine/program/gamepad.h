// A gamepad as a remote control: direction cross and left stick are the arrow keys, the second button is Escape.
#pragma once

union SDL_Event;

namespace engine {

void TakeGamepadEvent(const SDL_Event& event);  // those of other devices than the first one are ignored

}  // namespace engine
