// Records by name in a save file of their own, written whole at every change.
#pragma once
#include "engine/base/storage.h"
#include "engine/objects/fields.h"

namespace Durazi {

class LocalKeyValueDatabase {
public:
    // Never fails: without a readable file it is empty and has the default version.
    static LocalKeyValueDatabase Load(std::string filePath, int defaultVersion);

    int version = 0;
    void Save();  // an error is logged, and the next change tries again

    template <class T>
    void Set(const std::string& key, const T& value) {
        database_[key] = engine::ToJson(value);
        Save();
    }
    template <class T>
    bool TryGet(const std::string& key, T& value) const {  // throws when the record doesn't fit
        value = {};
        auto found = database_.find(key);
        if (found == database_.end()) return false;
        engine::ReadJson(value, found->second);
        return true;
    }

private:
    explicit LocalKeyValueDatabase(const std::string& filePath) : file_(filePath) {}
    engine::SaveFile file_;
    std::map<std::string, std::string> database_;  // JSON texts
};

}  // namespace Durazi
