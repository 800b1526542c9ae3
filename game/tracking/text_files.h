// Small text documents in the player's data folder: what the developer tools keep.
#pragma once
#include <filesystem>

namespace Lumora::SaveLoadUtils {

// data/FOLDER/FILE.txt; without a file the folder.
std::filesystem::path GetFilePath(const std::string& folder, const std::string& file);
// Plain ASCII: any other character becomes a question mark. A failure is logged and changes nothing.
void Save(const std::string& json, const std::string& folder, const std::string& file);
std::optional<std::string> Load(const std::string& folder, const std::string& file);
void Delete(const std::string& folder, const std::string& file);

}  // namespace Lumora::SaveLoadUtils
