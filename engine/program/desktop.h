// The desktop around the program.
#pragma once
#include <filesystem>
#include <vector>

#include "engine/async/event.h"

namespace engine {

// Shows a file or a web address in the program that the player uses for such things. False when there is none, or when
// it fails at once.
Task<bool> OpenOnDesktop(std::string fileOrAddress);

// What support asks for first.
std::string DeviceModel();      // "unknown" where the system doesn't tell
std::string OperatingSystem();  // "Linux 6.1.0 x86_64"

// Files and folders that the player has dragged onto the window, all of one drag together. The window raises it.
Event<const std::vector<std::filesystem::path>&>& FilesDropped();

}  // namespace engine
