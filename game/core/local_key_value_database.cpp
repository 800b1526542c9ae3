/*
 * Loads and saves a map of strings together with its version, as one JSON text under a single key.
 * Failures in either direction are logged and do not reach the caller.
 */
#include "game/core/local_key_value_database.h"

#include "engine/base/log.h"

namespace Durazi {

static const std::string rootKey = "root";

namespace {
struct Stored {
    int version = 0;
    // Optional, to tell a missing database from an empty one: only when it is missing does the
    // default version stay.
    std::optional<std::map<std::string, std::string>> database;
    void Fields(engine::FieldList& f) { FIELDS(f, version, database); }
};
}  // namespace

LocalKeyValueDatabase LocalKeyValueDatabase::Load(std::string filePath, int defaultVersion) {
    // Copied and not moved, because the warning below still needs the path.
    LocalKeyValueDatabase result(filePath);
    result.version = defaultVersion;
    try {
        Stored stored;
        if (auto json = result.file_.Load(rootKey)) engine::ReadJson(stored, *json);
        if (stored.database) {
            // Reached only after the whole text was read, so broken JSON cannot leave a
            // half-filled result.
            result.version = stored.version;
            result.database_ = std::move(*stored.database);
        }
    } catch (const std::exception& error) {
        engine::LogWarning("{0} holds no database: {1}", filePath, error.what());
    }
    return result;
}

void LocalKeyValueDatabase::Save() {
    try {
        file_.Save(rootKey, engine::ToJson(Stored{version, database_}));
    } catch (const std::exception& error) {
        engine::LogError("Cannot save local database.");
        engine::LogInfo("{0}", error.what());
    }
}

}  // namespace Durazi
