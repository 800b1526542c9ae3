// Where the account is kept that needs no server: records by name inside one record of the player's save file.
#pragma once
#include "game/playerdata/records/play_record.h"
#include "game/playerdata/records/saved_record.h"

namespace Durazi {

struct LocalDatabase {
    static constexpr const char* dataKey = "localDatabase";
    std::map<std::string, std::string> playerDataDict;  // JSON texts

    static LocalDatabase Load();
    void Save() const { SaveRecord(dataKey, *this); }
    void Fields(engine::FieldList& f) { FIELDS(f, playerDataDict); }

    // These change only what Save writes.
    template <class T>
    void SetData(const std::string& key, const T& record) {
        playerDataDict[key] = engine::ToJson(record);
    }
    // Null when there is none, or none that can be read: that is logged, and its text is kept under another key.
    template <class T>
    std::unique_ptr<T> LoadData(const std::string& key) {
        const auto found = playerDataDict.find(key);
        if (found == playerDataDict.end()) return nullptr;
        try {
            auto record = std::make_unique<T>();
            engine::ReadJson(*record, found->second);
            return record;
        } catch (const std::exception& error) {
            KeepUnreadable(key, error.what());
            return nullptr;
        }
    }

private:
    void KeepUnreadable(const std::string& key, const char* problem);
};

// All uploaded plays, in a file of their own, for developers who want to study them. Kept only when they ask for it.
struct PlayRecordDatabase {
    static constexpr const char* dataKey = "SongStats";
    static constexpr const char* filePath = "PlayRecordDatabase";
    std::vector<PlayRecord> playRecords;

    static void AddPlayRecord(const PlayRecord& playRecord);
    static void ClearPlayRecords();
    static std::string GenerateReport();  // JSON
    void Fields(engine::FieldList& f) { FIELDS(f, playRecords); }
};

}  // namespace Durazi
