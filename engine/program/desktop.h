// The desktop around the program.
#pragma once
#include "engine/async/task.h"

namespace engine {

// Shows a file or a web address in the program that the player uses for such things. False when there is none, or when
// it fails at once. Main thread.
Task<bool> OpenOnDesktop(std::string fileOrAddress);

}  // namespace engine
