// Fingers on a touch screen.
#pragma once

namespace engine {

// How many there are. The window writes it, and so do tests.
int& TouchCount();

}  // namespace engine
