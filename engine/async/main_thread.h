// The game runs on one thread. What only that thread may do says so in its first line.
#pragma once
#include <source_location>

namespace engine {

// On any other thread it ends the program, with the name and the place of the function that calls it.
void RequireMainThread(std::source_location = std::source_location::current());

}  // namespace engine
