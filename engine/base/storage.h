// What stays on the player's machine: preferences and save files, in the user's data folder. Main thread only, except
// for the two functions that read and write whole files.
#pragma once
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <variant>

namespace engine {

// The folder for the player's data ($XDG_DATA_HOME/calyra). Tests and tools set another one.
const std::filesystem::path& DataFolder();
void SetDataFolder(std::filesystem::path folder);

// False when the folder is read-only or another running copy of the game holds it, which is logged once. Then save
// files and preferences live in memory only, and the game goes on.
bool CanKeepData();

// Writes beside the old file and renames over it: a crash or a full disk loses nothing. Throws std::runtime_error.
void WriteFileSafely(const std::filesystem::path& path, std::string_view content);
std::optional<std::string> ReadWholeFile(const std::filesystem::path& path);  // none when it cannot be read

// Keyed records, one JSON text for each key, in one file. A damaged file is set aside and reported, never overwritten.
class SaveFile {
public:
    explicit SaveFile(std::filesystem::path path);  // below the data folder, unless absolute
    std::optional<std::string> Load(const std::string& key);
    void Save(const std::string& key, std::string json);  // throws when the text is no JSON or the disk is full
    void Delete(const std::string& key);
    void DeleteAll();
    bool Has(const std::string& key) { return Load(key).has_value(); }

private:
    std::map<std::string, std::string>& Records();
    void Write();
    std::filesystem::path path_;
    bool inDataFolder_;
    std::optional<std::map<std::string, std::string>> records_;
};

// Small settings by name, in one file for the whole program. A value of another type reads as the default.
class Preferences {
public:
    Preferences();
    ~Preferences();
    Preferences(const Preferences&) = delete;

    std::string GetText(const std::string& key, std::string otherwise = {});
    int GetInt(const std::string& key, int otherwise = 0);
    float GetFloat(const std::string& key, float otherwise = 0);
    void SetText(const std::string& key, std::string value);
    void SetInt(const std::string& key, int value);
    void SetFloat(const std::string& key, float value);
    bool Has(const std::string& key);
    void Delete(const std::string& key);
    void DeleteAll();
    void Save();  // now; otherwise at the end of the program

private:
    using Value = std::variant<std::string, int, float>;
    std::map<std::string, Value>& Values();
    void Set(const std::string& key, Value value);
    std::filesystem::path folder_;  // whose values these are; empty before the first use
    std::map<std::string, Value> values_;
    bool changed_ = false;
};
Preferences& Prefs();

}  // namespace engine
