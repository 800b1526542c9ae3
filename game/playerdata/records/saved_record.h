// The file with the player's records, each under a key of its own.
#pragma once
#include "engine/base/storage.h"
#include "engine/objects/json.h"

namespace Durazi {

engine::SaveFile& DefaultSaveFile();

void KeepUnreadableRecord(const std::string& key, const char* problem);
void SaveJson(const std::string& key, std::string json);

// Null when there is none, or none that can be read: that is logged, and its text stays in the file under another key.
template <class T>
std::unique_ptr<T> LoadRecord(const std::string& key) {
    try {
        if (const auto json = DefaultSaveFile().Load(key)) {
            auto record = std::make_unique<T>();
            engine::ReadJson(*record, *json);
            return record;
        }
    } catch (const std::exception& error) {
        KeepUnreadableRecord(key, error.what());
    }
    return nullptr;
}
// A full disk is logged and stops nothing: the record lives on in memory, and the next save writes it too.
template <class T>
void SaveRecord(const std::string& key, const T& record) {
    SaveJson(key, engine::ToJson(record));
}

}  // namespace Durazi
