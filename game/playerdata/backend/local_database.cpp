#include "game/playerdata/backend/local_database.h"

#include "engine/base/log.h"

namespace Durazi {

LocalDatabase LocalDatabase::Load() {
    const auto stored = LoadRecord<LocalDatabase>(dataKey);
    return stored ? *stored : LocalDatabase();
}
void LocalDatabase::KeepUnreadable(const std::string& key, const char* problem) {
    engine::LogWarning("The account's record '{0}' could not be read: {1}", key, problem);
    engine::SetRecordAside(playerDataDict, key);
}

static PlayRecordDatabase LoadPlays(engine::SaveFile& file) {
    try {
        if (const auto json = file.Load(PlayRecordDatabase::dataKey))
            return engine::FromJson<PlayRecordDatabase>(*json);
    } catch (const std::exception& error) {
        engine::LogWarning("The kept plays could not be read: {0}", error.what());
        file.SetAside(PlayRecordDatabase::dataKey);
    }
    return {};
}
static void SavePlays(engine::SaveFile& file, const PlayRecordDatabase& plays) {
    try {
        file.Save(PlayRecordDatabase::dataKey, engine::ToJson(plays));
    } catch (const std::runtime_error& error) {
        engine::LogError("Cannot save to play record database. {0}", error.what());
    }
}
void PlayRecordDatabase::AddPlayRecord(const PlayRecord& playRecord) {
    engine::SaveFile file(filePath);
    PlayRecordDatabase plays = LoadPlays(file);
    plays.playRecords.push_back(playRecord);
    SavePlays(file, plays);
}
void PlayRecordDatabase::ClearPlayRecords() {
    engine::SaveFile file(filePath);
    SavePlays(file, {});
}
std::string PlayRecordDatabase::GenerateReport() {
    engine::SaveFile file(filePath);
    return engine::ToJson(LoadPlays(file));
}

}  // namespace Durazi
