#include "game/tracking/text_files.h"

#include "engine/base/log.h"
#include "engine/base/storage.h"

namespace Lumora {

std::filesystem::path SaveLoadUtils::GetFilePath(const std::string& folder, const std::string& file) {
    auto path = engine::DataFolder() / "data" / folder;
    return file.empty() ? path : path / (file + ".txt");
}

void SaveLoadUtils::Save(const std::string& json, const std::string& folder, const std::string& file) {
    std::string ascii;
    for (unsigned char c : json) {
        if (c < 0x80) ascii += char(c);
        if (c >= 0xC0) ascii += '?';  // the first byte of a longer character
    }
    auto path = GetFilePath(folder, file);
    try {
        std::filesystem::create_directories(path.parent_path());
        engine::WriteFileSafely(path, ascii);
        engine::LogInfo("Save data to: {0}", path.string());
    } catch (const std::exception& error) {
        engine::LogError("Failed to save data to: {0}", path.string());
        engine::LogError("Error {0}", error.what());
    }
}

std::optional<std::string> SaveLoadUtils::Load(const std::string& folder, const std::string& file) {
    auto path = GetFilePath(folder, file);
    if (!std::filesystem::is_directory(path.parent_path())) return {};
    auto text = engine::ReadWholeFile(path);
    if (text) {
        engine::LogInfo("<color=green>Loaded all data from: </color>{0}", path.string());
    } else {
        engine::LogWarning("Failed to load data from: {0}", path.string());
        engine::LogWarning("Error: {0}", std::filesystem::exists(path) ? "it cannot be read" : "there is no such file");
    }
    return text;
}

void SaveLoadUtils::Delete(const std::string& folder, const std::string& file) {
    std::error_code error;
    std::filesystem::remove(GetFilePath(folder, file), error);
}

}  // namespace Lumora
