/*
 * Turns shards into songs: it prices the next song box, draws which kinds of shards are offered,
 * and picks songs that the player lacks. A price depends on the boxes opened so far, so spending
 * and counting go together in DrawBeatmapsIfNeeded. Both song draws start from Missing, which
 * narrows the pool to one difficulty and takes out what is unlocked. Unlocks are only read here,
 * so the caller has to record a drawn song before the next draw, or it can come up again.
 */
#include "game/playerdata/records/song_boxes.h"

#include <algorithm>
#include <stdexcept>

#include "engine/base/format.h"
#include "game/playerdata/records/beatmap_unlock_data.h"

namespace Durazi {

// Takes the first bucket whose cumulativeBoxes is greater than numOpened, so the buckets must
// stand in rising order. With (2 boxes, 10 shards) and (5 boxes, 20 shards), the price is 10 at 0
// or 1 opened boxes and 20 from 2 on, also past 5.
const SongBoxUnlockConfig::ConfigBucket& SongBoxUnlockConfig::FindBucket(int numOpened) const {
    if (configBuckets.empty()) throw std::logic_error("nothing says how many shards open a song box");
    const auto found = std::ranges::upper_bound(configBuckets, numOpened, {}, &ConfigBucket::cumulativeBoxes);
    return found == configBuckets.end() ? configBuckets.back() : *found;
}

SongBoxUnlockProgresses::SongBoxUnlockProgress& SongBoxUnlockProgresses::operator[](BeatmapDifficulty difficulty) {
    switch (difficulty) {
        case BeatmapDifficulty::Easy:
            return easy;
        case BeatmapDifficulty::Normal:
            return normal;
        case BeatmapDifficulty::Hard:
            return hard;
    }
    throw std::out_of_range("difficulty");
}

std::array<BeatmapDifficulty, 2> ShardBoxDropTableConfig::GetRandomShardTypes(engine::Random& random) const {
    auto left = dropTable;
    // A weighted draw: place counts down through the weights, and the entry that takes it below
    // zero wins. Weights 5, 3 and 2 with place 6 leave 1, then -2, so the second entry is drawn.
    auto draw = [&] {
        int total = 0;
        for (auto& entry : left) total += entry.weight;
        int place = random.Between(0, total);
        const auto drawn = std::ranges::find_if(left, [&](auto& entry) { return (place -= entry.weight) < 0; });
        if (drawn == left.end()) throw std::logic_error("a shard box offers fewer than two kinds of shards");
        const BeatmapDifficulty type = drawn->shardType;
        // The drawn entry leaves the copy, so the second draw can't return it, and dropTable stays
        // whole. Its type is read before, because erase invalidates the iterator.
        left.erase(drawn);
        return type;
    };
    const BeatmapDifficulty first = draw();
    return {first, draw()};
}

// ---- the songs

std::optional<MusicPool::PoolItem> MusicPool::PoolItem::FromMusicItem(const MusicItem& song,
                                                                      BeatmapDifficulty difficulty) {
    PoolItem item{song.musicId, {}, {}};
    for (auto& chart : song.beatmapList) {
        if (chart.difficulty != difficulty) continue;
        if (chart.gameMode == GameModeType::Slash)
            item.slashBeatmapId = chart.beatmapId;
        else if (chart.gameMode == GameModeType::Catch)
            item.catchBeatmapId = chart.beatmapId;
        else
            throw std::out_of_range("GameMode");
    }
    // A song without a chart of this difficulty gives nothing and so stays out of the draws.
    return item.slashBeatmapId.empty() && item.catchBeatmapId.empty() ? std::nullopt : std::optional(std::move(item));
}

std::vector<MusicPool::PoolItem> MusicPool::GetAvailableItems(BeatmapDifficulty difficulty) const {
    std::vector<PoolItem> available;
    for (auto& song : items)
        if (auto item = PoolItem::FromMusicItem(song, difficulty)) available.push_back(std::move(*item));
    return available;
}
std::vector<MusicPool::PoolItem> MusicPool::Missing(BeatmapDifficulty difficulty,
                                                    const BeatmapUnlockData& unlocks) const {
    auto songs = GetAvailableItems(difficulty);
    std::erase_if(songs, [&](auto& song) { return unlocks[song.musicId]; });
    return songs;
}
bool MusicPool::HasAvailableItems(BeatmapDifficulty difficulty, const BeatmapUnlockData& unlocks) const {
    return !Missing(difficulty, unlocks).empty();
}

std::optional<MusicPool::PoolItem> MusicPool::DrawBeatmap(BeatmapDifficulty difficulty,
                                                          const BeatmapUnlockData& unlocks,
                                                          engine::Random& random) const {
    const auto songs = Missing(difficulty, unlocks);
    if (songs.empty()) return std::nullopt;
    return songs[size_t(random.Between(0, int(songs.size())))];
}
std::vector<MusicPool::PoolItem> MusicPool::DrawBeatmapsIfNeeded(SongBoxUnlockProgresses& progresses,
                                                                 const SongBoxUnlockConfig& config,
                                                                 BeatmapDifficulty difficulty,
                                                                 const BeatmapUnlockData& unlocks,
                                                                 engine::Random& random) const {
    auto& progress = progresses[difficulty];
    auto songs = Missing(difficulty, unlocks);
    std::vector<PoolItem> drawn;
    // The price is asked anew for each box, as numOpened may have reached the next bucket. At 10
    // shards for the first two boxes and 20 afterwards, one opened box and 35 shards buy two more,
    // for 10 and 20, and 5 shards stay.
    for (int price; !songs.empty() && progress.numOutstanding >= (price = config.GetRequirement(progress.numOpened));) {
        progress.numOutstanding -= price;
        ++progress.numOpened;
        // The pick is swapped to the end and popped, so one call can't draw it twice.
        std::swap(songs[size_t(random.Between(0, int(songs.size())))], songs.back());
        drawn.push_back(std::move(songs.back()));
        songs.pop_back();
    }
    return drawn;
}

// The reference points into items, so it holds only until the pool changes.
const MusicPool::MusicItem::BeatmapItem& MusicPool::GetBeatmapByMusicIdAndDifficultyAndGameMode(
    const std::string& musicId, BeatmapDifficulty difficulty, GameModeType gameMode) const {
    for (auto& song : items)
        for (auto& chart : song.beatmapList)
            if (song.musicId == musicId && chart.difficulty == difficulty && chart.gameMode == gameMode) return chart;
    throw std::out_of_range(engine::Format("the pool has no {0} chart of '{1}' for the mode {2}",
                                           engine::EnumName(difficulty), musicId, engine::EnumName(gameMode)));
}

}  // namespace Durazi
