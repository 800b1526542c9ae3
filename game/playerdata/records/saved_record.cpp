/*
 * Gives access to the player's save file and turns a std::runtime_error while saving into a log
 * entry, so that callers carry on.
 */
#include "game/playerdata/records/saved_record.h"

#include "engine/async/service.h"
#include "engine/base/log.h"

namespace Durazi {

struct DefaultFile {
    engine::SaveFile file{"player_data.json"};
};
engine::SaveFile& DefaultSaveFile() {
    return engine::Service<DefaultFile>().file;
}

void KeepUnreadableRecord(const std::string& key, const char* problem) {
    engine::LogWarning("The record '{0}' could not be read: {1}", key, problem);
    DefaultSaveFile().SetAside(key);
}
void SaveJson(const std::string& key, std::string json) {
    try {
        // Exceptions of other kinds, such as std::bad_alloc, still reach the caller.
        DefaultSaveFile().Save(key, std::move(json));
    } catch (const std::runtime_error& error) {
        engine::LogError("{0}", error.what());
    }
}

}  // namespace Durazi
