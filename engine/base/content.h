// Where the files lie that the game is delivered with.
#pragma once
#include <filesystem>

namespace engine {

// The nearest folder "assets" beside the running program or above it; any thread.
const std::filesystem::path& ContentFolder();

}  // namespace engine
