/*
 * Decides which songs and charts may be played, from three sources: a switch that opens
 * everything, the default ids of the game configuration, and the set of songs the player owns.
 * Only the owned set is turned into inventory items and back, by adding or cutting a prefix, and
 * it is also what the local record stores. The default ids are fetched on first use and then kept
 * in the object. Changes that menus must follow raise a version number after the data has changed,
 * so a listener reads the new state.
 */
#include "game/playerdata/records/beatmap_unlock_data.h"

#include "game/content/config/game_configs_manager.h"
#include "game/content/edition_behaviour.h"
#include "game/playerdata/records/saved_record.h"

namespace Durazi {

namespace {

constexpr std::string_view songItem = "music::";  // an item of the inventory that is a song
constexpr const char* saveKey = "BeatmapUnlockData";

struct SavedUnlocks {
    std::vector<std::string> unlockedSongs;
    bool allSongsUnlocked = false;
    void Fields(engine::FieldList& f) { FIELDS(f, unlockedSongs, allSongsUnlocked); }
};

}  // namespace

bool BeatmapUnlockData::IsChartUnlocked(const MusicInfo& song, GameModeType gameModeType,
                                        BeatmapDifficulty difficulty) const {
    // The chart must exist for this mode and difficulty: without a beatmap id the answer is no,
    // even when all songs are unlocked.
    return !song.BeatmapInfoIdWithFilter(gameModeType, difficulty).empty() && IsSongUnlocked(song, gameModeType);
}
bool BeatmapUnlockData::IsSongUnlocked(const MusicInfo& song, GameModeType) const {
    return AllSongsUnlocked() || DefaultUnlockedIds().contains(song.id) || unlockedSongs_.contains(song.id);
}

bool BeatmapUnlockData::AllSongsUnlocked() const {
    return EditionBehaviour::UseTvBehaviour() || allSongsUnlocked_;
}
void BeatmapUnlockData::SetAllSongsUnlocked(bool allUnlocked) {
    // Setting the same value again returns here, so the menus are not told of a change that did
    // not happen.
    if (allUnlocked == allSongsUnlocked_) return;
    allSongsUnlocked_ = allUnlocked;
    RaiseTruthVersion();
}

const std::set<std::string>& BeatmapUnlockData::DefaultUnlockedIds() const {
    if (!defaultUnlockedIds_) {
        auto& configs = GameConfigsManager::Instance();
        if (!configs || configs->musicMenuData.allMusicInfos.empty()) {  // not loaded yet: ask again
            // The function returns a reference, so the empty set has to outlive the call. It is
            // not put into the cache, or the defaults would stay empty after the configuration
            // arrives.
            static const std::set<std::string> none;
            return none;
        }
        defaultUnlockedIds_ = configs->musicMenuData.GetDefaultUnlockedMusicIds();
    }
    return *defaultUnlockedIds_;
}
std::set<std::string> BeatmapUnlockData::GetAllUnlockedMusicIds() const {
    // This is a copy, so the insertion leaves the cached defaults alone. The switch for all songs
    // has no influence on the result.
    auto ids = DefaultUnlockedIds();
    ids.insert(unlockedSongs_.begin(), unlockedSongs_.end());
    return ids;
}

bool BeatmapUnlockData::AddUnlockedSong(const std::string& musicId) {
    return unlockedSongs_.insert(musicId).second;
}
void BeatmapUnlockData::SaveUnlockedSong(const std::string& musicId) {
    if (AddUnlockedSong(musicId)) Save();
}
void BeatmapUnlockData::AddUpdatedSongItem(const std::string& itemId) {
    if (!itemId.starts_with(songItem)) return;
    // "music::lanterns-up" loses its 7 leading characters and is kept as "lanterns-up", the form
    // in which the other methods look songs up.
    unlockedSongs_.insert(itemId.substr(songItem.size()));
    RaiseTruthVersion();
}
void BeatmapUnlockData::Clear() {
    unlockedSongs_.clear();
    Save();
    RaiseTruthVersion();
}

std::string BeatmapUnlockData::ItemIdOf(const std::string& musicId) {
    return std::string(songItem) + musicId;
}
BeatmapUnlockData::Inventory BeatmapUnlockData::ToInventory() const {
    Inventory inventory;
    // Owned songs only: neither the defaults nor the switch for all songs appear in the inventory.
    for (auto& id : unlockedSongs_) inventory[ItemIdOf(id)] = 1;
    return inventory;
}
std::shared_ptr<BeatmapUnlockData> BeatmapUnlockData::CreateFromInventory(const Inventory& inventory,
                                                                          bool allUnlocked) {
    auto data = std::make_shared<BeatmapUnlockData>();
    data->allSongsUnlocked_ = allUnlocked;
    // The presence of the item decides; its count is not looked at.
    for (auto& [id, count] : inventory)
        if (id.starts_with(songItem)) data->unlockedSongs_.insert(id.substr(songItem.size()));
    return data;
}

void BeatmapUnlockData::Save() const {
    // While everything is unlocked nothing is written, so the stored record stays as the last
    // earlier save left it.
    if (AllSongsUnlocked()) return;
    SavedUnlocks saved{{unlockedSongs_.begin(), unlockedSongs_.end()}, allSongsUnlocked_};
    SaveRecord(saveKey, saved);
}
std::shared_ptr<BeatmapUnlockData> BeatmapUnlockData::Load() {
    auto data = std::make_shared<BeatmapUnlockData>();
    if (const auto saved = LoadRecord<SavedUnlocks>(saveKey)) {
        data->unlockedSongs_ = {saved->unlockedSongs.begin(), saved->unlockedSongs.end()};
        data->allSongsUnlocked_ = saved->allSongsUnlocked;
    }
    return data;
}

}  // namespace Durazi
