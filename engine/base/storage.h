// What stays on the player's machine: preferences and save files, in the user's data folder.
#pragma once
#include <filesystem>
#include <map>
#include <optional>
#include <string>

namespace engine {

// The folder for the player's data ($XDG_DATA_HOME/calyra). Tests and tools set another one.
const std::filesystem::path& DataFolder();
void SetDataFolder(std::filesystem::path folder);

// Writes beside the old file and renames over it: a crash or a full disk loses nothing. Throws std::runtime_error.
void WriteFileSafely(const std::filesystem::path& path, std::string_view content);
std::optional<std::string> ReadWholeFile(const std::filesystem::path& path);  // none when it cannot be read

// Keyed records, one JSON text for each key, in one file. A damaged file is set aside and reported, never overwritten.
class SaveFile {
public:
    explicit SaveFile(std::filesystem::path path);  // below the data folder, unless absolute
    std::optional<std::string> Load(const std::string& key);
    void Save(const std::string& key, std::string json);  // throws when the file can't be written
    void Delete(const std::string& key);
    bool Has(const std::string& key) { return Load(key).has_value(); }

private:
    std::map<std::string, std::string>& Records();
    void Write();
    std::filesystem::path path_;
    std::optional<std::map<std::string, std::string>> records_;
};

// Small settings by name, in one file for the whole program.
class Preferences {
public:
    std::string GetText(const std::string& key, std::string otherwise = {});
    int GetInt(const std::string& key, int otherwise = 0);
    float GetFloat(const std::string& key, float otherwise = 0);
    void SetText(const std::string& key, std::string value);
    void SetInt(const std::string& key, int value);
    void SetFloat(const std::string& key, float value);
    bool Has(const std::string& key);
    void Delete(const std::string& key);
    void Save();  // now; otherwise at the end of the program
};
Preferences& Prefs();

}  // namespace engine
