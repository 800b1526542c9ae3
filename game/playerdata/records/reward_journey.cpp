/*
 * Finds which reward blocks a player has reached, resolves their rewards, records what was
 * redeemed and prices skipped levels. The star roads and the experience path share the same two
 * binary searches, which need lists sorted by ascending threshold. An index found there leads to
 * the reward through the Resolve methods, while CheckAndMarkRedeemed separately notes that it was
 * claimed. SharedConfigs fills in and checks the settings for everybody in Loaded.
 */
#include "game/playerdata/records/reward_journey.h"

#include <algorithm>
#include <stdexcept>

#include "game/content/config/game_configs_manager.h"

template struct engine::Registered<Durazi::SharedConfigs>;

namespace Durazi {

// ---- searches in lists that ascend by a threshold

template <class Block>
static int CountReached(const std::vector<Block>& blocks, int value, int Block::* threshold) {
    // The upper bound counts a threshold equal to the value as reached: with 10, 20, 30 the value
    // 20 gives 2, and so does 25.
    return int(std::ranges::upper_bound(blocks, value, {}, threshold) - blocks.begin());
}
template <class Block>
static int FindExactly(const std::vector<Block>& blocks, int value, int Block::* threshold) {
    // The last block reached is the only candidate to check. With 10, 20, 30 the value 20 gives
    // index 1, whereas 25 also lands on 1 but fails the comparison and gives -1.
    int last = CountReached(blocks, value, threshold) - 1;
    return last >= 0 && blocks[size_t(last)].*threshold == value ? last : -1;
}

using StarBlock = StarRoadConfig::RewardBlockConfig;
int StarRoadConfig::CountEligibleStandardBlocks(int starCount) const {
    return CountReached(standardBlocks, starCount, &StarBlock::starCount);
}
int StarRoadConfig::CountEligibleBonusBlocks(int starCount) const {
    return CountReached(bonusBlocks, starCount, &StarBlock::starCount);
}
int StarRoadConfig::FindStandardBlockIndex(int starCount) const {
    return FindExactly(standardBlocks, starCount, &StarBlock::starCount);
}
int StarRoadConfig::FindBonusBlockIndex(int starCount) const {
    return FindExactly(bonusBlocks, starCount, &StarBlock::starCount);
}

static std::optional<RoadReward> RewardOf(const std::vector<StarBlock>& blocks, int index) {
    // The -1 of a failed search ends here as an empty result, so callers may pass it on unchecked.
    if (index < 0 || index >= int(blocks.size())) return std::nullopt;
    return blocks[size_t(index)].reward;
}
std::optional<RoadReward> StarRoadConfig::ResolveStandardReward(int blockIndex) const {
    return RewardOf(standardBlocks, blockIndex);
}
std::optional<RoadReward> StarRoadConfig::ResolveBonusReward(int blockIndex) const {
    return RewardOf(bonusBlocks, blockIndex);
}

std::optional<RoadReward> RewardJourneyConfigs::ResolveReward(RewardJourneyData::JourneyType journeyType,
                                                              int blockIndex) const {
    switch (journeyType) {
        case RewardJourneyData::JourneyType::StarStandard:
            return starRoadConfig.ResolveStandardReward(blockIndex);
        case RewardJourneyData::JourneyType::StarBonus:
            return starRoadConfig.ResolveBonusReward(blockIndex);
        // Daily rewards aren't in the star road lists, so asking for one is an error of the
        // caller, unlike an index out of range, which gives an empty result.
        case RewardJourneyData::JourneyType::DailyReward:
            throw std::runtime_error("Unexpected Daily Reward resolving here.");
    }
    throw std::out_of_range("journeyType");
}

void SharedConfigs::Fields(engine::FieldList& f) {
    FIELDS(f, rewardJourneyConfigs, ratingConfig, prices);
}
// Songs say themselves how hard their charts are.
static std::vector<MusicBeatmapInfo> LevelsOf(const std::vector<engine::Asset<MusicInfo>>& songs) {
    std::vector<MusicBeatmapInfo> all;
    for (auto& song : songs) {
        MusicBeatmapInfo levels;
        // Rows are indexed by game mode and columns by difficulty, so their order must match the
        // numeric values of both enums.
        int* places[2][3] = {{&levels.slashEasy, &levels.slashNormal, &levels.slashHard},
                             {&levels.catchEasy, &levels.catchNormal, &levels.catchHard}};
        for (auto& chart : song->beatmapInfos) {
            if (chart->notIncludedInRating) continue;
            // The id is set only when a chart counts for the rating. It stays empty for a song
            // without one, and such a song is left out below.
            levels.musicInfoId = song->id;
            *places[int(chart->gameModeType)][int(chart->beatmapDifficulty)] = chart->beatmapDifficultyLevel;
        }
        if (!levels.musicInfoId.empty()) all.push_back(levels);
    }
    return all;
}

// Besides filling gaps, this rejects settings that could not be honoured later. A gem count on a
// star road must be one that OfGems knows: 40 passes, 50 throws.
void SharedConfigs::Loaded() {
    const auto basic = engine::Content().Load<BasicAddressableConfig>("config/basic");
    const MusicMenuConfig& songs = basic->musicMenuData;
    // Levels given in the settings win; they are derived from the songs only when the list is
    // empty.
    if (ratingConfig.musicBeatmapInfos.empty()) {
        ratingConfig.musicBeatmapInfos = LevelsOf(songs.allMusicInfos);
        ratingConfig.Loaded();
    }
    // Nobody shall pay for a box whose song can't be read. A server may have no songs at all.
    std::erase_if(rewardJourneyConfigs.musicPool.items, [&](auto& item) {
        // An entry goes only if its info file exists and the menu's songs still can't resolve it.
        // Without the file it stays, so a server lacking songs keeps its whole pool.
        engine::Asset<MusicInfo> song;
        return engine::Content().Has("songs/" + item.musicId + "/info") &&
               !songs.TryResolveMusicInfo(item.musicId, song);
    });
    // Each must be worth something when it is claimed.
    for (auto* road :
         {&rewardJourneyConfigs.starRoadConfig.standardBlocks, &rewardJourneyConfigs.starRoadConfig.bonusBlocks})
        for (auto& block : *road) (void)SimpleReward::OfGems(block.reward.count);
    for (auto& [id, price] : prices)
        if (price < 1) throw std::runtime_error("'" + id + "' costs nothing");
}

// ---- what was redeemed

static bool Mark(BitVector& redeemed, int index) {
    // The result tells the caller whether this claim is the first. A repeated one changes nothing.
    if (redeemed.Contains(index)) return false;
    redeemed.Add(index);
    return true;
}
// Star road blocks are remembered by their place in the list, so inserting a block before others
// would shift what counts as redeemed.
bool RewardJourneyData::CheckAndMarkRedeemed(JourneyType journeyType, int index) {
    switch (journeyType) {
        case JourneyType::StarStandard:
            return Mark(redeemedStarStandardBlocks, index);
        case JourneyType::StarBonus:
            return Mark(redeemedStarBonusBlocks, index);
        case JourneyType::DailyReward:
            return Mark(redeemedDailyRewardBlocks, index);
    }
    throw std::out_of_range("journeyType");
}
// Takes the block's own id, not the index that FindBlockIndex returns. Redeemed marks therefore
// survive a reordering of the path.
bool RewardJourneyData::CheckAndMarkRedeemed(ExpPathType pathType, int blockId) {
    switch (pathType) {
        case ExpPathType::Standard:
            return Mark(redeemedExpPathStandardBlocks, blockId);
        case ExpPathType::Premium:
            return Mark(redeemedExpPathPremiumBlocks, blockId);
    }
    throw std::out_of_range("pathType");
}

// ---- the experience path

int ExpPathConfig::CountEligibleBlocks(int experience) const {
    return CountReached(blocks, experience, &BlockConfig::expCount);
}
int ExpPathConfig::FindBlockIndex(int experience) const {
    return FindExactly(blocks, experience, &BlockConfig::expCount);
}

int ExpPathConfig::GemExpConversion::GetRequiredGems(int experience) const {
    if (experienceCount <= 0) throw std::invalid_argument("experience is sold in units of nothing");
    // Rounds up to whole units before multiplying. With 100 experience for 5 gems, 250 needs (250
    // + 99) / 100 = 3 units, so 15 gems.
    return (experience + experienceCount - 1) / experienceCount * gemPrice;
}

ExpPathConfig::SkipPrice ExpPathConfig::CalculateRequiredGems(int playerExperience, int targetLevel) const {
    int next = CountEligibleBlocks(playerExperience);
    // When the player has reached the last block there is no next one, and at() throws
    // std::out_of_range.
    auto &first = blocks.at(size_t(next)), &target = blocks.at(size_t(targetLevel));
    int toNextLevel = conversion.GetRequiredGems(first.expCount - playerExperience);
    // Pays the rest of the current level by units and the levels after it by the difference of
    // cumulative prices. Take blocks at 100, 300 and 600 experience with cumulative prices 10, 30
    // and 60, and 10 gems per 100 experience. From 150 to level 2, the next block is 1, its
    // missing 150 cost 20, and the total is 60 + 20 - 30 = 50.
    return {next - 1, target.expCount, target.cumulativeGemCount + toNextLevel - first.cumulativeGemCount};
}

}  // namespace Durazi
