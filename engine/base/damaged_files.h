// Files of the player that couldn't be read, so that somebody can say so.
#pragma once
#include <filesystem>
#include <vector>

namespace engine {

const std::vector<std::filesystem::path>& DamagedFiles();  // where they lie now. Of this run, in the data folder

}  // namespace engine
