// Which songs the player may play. A song is unlocked with all its charts.
#pragma once
#include <map>
#include <set>
#include <string>

#include "engine/async/stream.h"
#include "game/content/game_mode.h"

namespace Durazi {

class MusicInfo;

class BeatmapUnlockData {
public:
    bool operator[](const std::string& musicId) const { return unlockedSongs_.contains(musicId); }  // owned songs only
    bool IsChartUnlocked(const MusicInfo& song, GameModeType gameModeType, BeatmapDifficulty difficulty) const;
    bool IsSongUnlocked(const MusicInfo& song, GameModeType gameModeType) const;  // the mode does not change the answer

    bool AllSongsUnlocked() const;  // always on television editions
    void SetAllSongsUnlocked(bool allUnlocked);
    const std::set<std::string>& DefaultUnlockedIds() const;  // of every player
    std::set<std::string> GetAllUnlockedMusicIds() const;

    bool AddUnlockedSong(const std::string& musicId);  // true when it was new
    void SaveUnlockedSong(const std::string& musicId);
    void AddUpdatedSongItem(const std::string& itemId);  // an item of the inventory; others than songs are ignored
    void Clear();

    // An account's inventory counts its items by their ids; songs are "music::lanterns-up".
    using Inventory = std::map<std::string, int>;
    static std::string ItemIdOf(const std::string& musicId);
    Inventory ToInventory() const;
    static std::shared_ptr<BeatmapUnlockData> CreateFromInventory(const Inventory& inventory, bool allUnlocked);

    void Save() const;
    static std::shared_ptr<BeatmapUnlockData> Load();  // an empty one when nothing readable is stored

    // The number of changes that the menus must learn of: the current one first, then at every change.
    engine::Stream<int> Versions() const { return truthVersionProperty_.Values(); }

private:
    void RaiseTruthVersion() { truthVersionProperty_.Set(truthVersionProperty_.Get() + 1); }

    std::set<std::string> unlockedSongs_;
    bool allSongsUnlocked_ = false;
    mutable std::optional<std::set<std::string>> defaultUnlockedIds_;
    engine::Property<int> truthVersionProperty_;
};

}  // namespace Durazi
