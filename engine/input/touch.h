// Fingers on a touch screen. Main thread only.
#pragma once

namespace engine {

// How many there are. The window writes it, and so do tests.
int& TouchCount();

}  // namespace engine
