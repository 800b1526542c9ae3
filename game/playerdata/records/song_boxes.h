// Boxes with a surprise song: what is in them, and the shards that open them.
#pragma once
#include <array>
#include <optional>
#include <string>
#include <vector>

#include "game/content/game_mode.h"
#include "game/playerdata/records/simple_reward.h"

namespace Durazi {

class BeatmapUnlockData;

// How many shards open the next box.
struct SongBoxUnlockConfig {
    struct ConfigBucket {
        int cumulativeBoxes = 0;  // holds until so many boxes were opened; the last one for ever
        int requiredShards = 0;
        void Fields(engine::FieldList& f) { f("c", cumulativeBoxes)("r", requiredShards); }
    };
    std::vector<ConfigBucket> configBuckets;

    const ConfigBucket& FindBucket(int numOpened) const;
    int GetRequirement(int numOpened) const { return FindBucket(numOpened).requiredShards; }
    void Fields(engine::FieldList& f) { f("c", configBuckets); }
};

// The player's boxes, one for each difficulty.
struct SongBoxUnlockProgresses {
    struct SongBoxUnlockProgress {
        int numOpened = 0;       // boxes
        int numOutstanding = 0;  // shards that are not spent yet
        void Reset() { *this = {}; }
        SongBoxUnlockProgress Clone() const { return *this; }
        bool operator==(const SongBoxUnlockProgress&) const = default;
        void Fields(engine::FieldList& f) { f("o", numOpened)("p", numOutstanding); }
    };
    SongBoxUnlockProgress easy, normal, hard;

    SongBoxUnlockProgress& operator[](BeatmapDifficulty difficulty);
    void Deposit(BeatmapDifficulty difficulty, int numShards) { (*this)[difficulty].numOutstanding += numShards; }
    bool operator==(const SongBoxUnlockProgresses&) const = default;
    void Fields(engine::FieldList& f) { f("e", easy)("n", normal)("h", hard); }
};

// The kinds of shards from which the player may choose.
struct ShardBoxDropTableConfig {
    struct DropTableEntry {
        BeatmapDifficulty shardType = BeatmapDifficulty::Easy;
        int weight = 0;
        void Fields(engine::FieldList& f) { f("t", shardType)("w", weight); }
    };
    std::vector<DropTableEntry> dropTable;

    std::array<BeatmapDifficulty, 2> GetRandomShardTypes(engine::Random& random = RewardChance()) const;
    void Fields(engine::FieldList& f) { f("d", dropTable); }
};

// The songs that can be in a box.
struct MusicPool {
    struct MusicItem {
        struct BeatmapItem {
            GameModeType gameMode = GameModeType::Slash;
            BeatmapDifficulty difficulty = BeatmapDifficulty::Easy;
            std::string beatmapId;
            int difficultyLevel = 0;
            bool notIncludedInRating = false;
            void Fields(engine::FieldList& f) {
                f("m", gameMode)("d", difficulty)("i", beatmapId)("dl", difficultyLevel)("nirr", notIncludedInRating);
            }
        };
        std::string musicId;
        std::vector<BeatmapItem> beatmapList;
        void Fields(engine::FieldList& f) { f("i", musicId)("b", beatmapList); }
    };
    struct PoolItem {  // a song with its charts of one difficulty; a mode without one has no id
        std::string musicId, catchBeatmapId, slashBeatmapId;
        static std::optional<PoolItem> FromMusicItem(const MusicItem& song, BeatmapDifficulty difficulty);
        bool operator==(const PoolItem&) const = default;
    };
    std::vector<MusicItem> items;

    std::vector<PoolItem> GetAvailableItems(BeatmapDifficulty difficulty) const;
    // Only songs that the player does not own yet are drawn.
    bool HasAvailableItems(BeatmapDifficulty difficulty, const BeatmapUnlockData& unlocks) const;
    std::optional<PoolItem> DrawBeatmap(BeatmapDifficulty difficulty, const BeatmapUnlockData& unlocks,
                                        engine::Random& random = RewardChance()) const;
    // Opens as many boxes as the player's shards pay for. Shards stay when no song is left.
    std::vector<PoolItem> DrawBeatmapsIfNeeded(SongBoxUnlockProgresses& progresses, const SongBoxUnlockConfig& config,
                                               BeatmapDifficulty difficulty, const BeatmapUnlockData& unlocks,
                                               engine::Random& random = RewardChance()) const;
    const MusicItem::BeatmapItem& GetBeatmapByMusicIdAndDifficultyAndGameMode(const std::string& musicId,
                                                                              BeatmapDifficulty difficulty,
                                                                              GameModeType gameMode) const;
    void Fields(engine::FieldList& f) { f("l", items); }

private:
    std::vector<PoolItem> Missing(BeatmapDifficulty difficulty, const BeatmapUnlockData& unlocks) const;
};

}  // namespace Durazi
