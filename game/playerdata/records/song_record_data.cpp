/*
 * Keeps the player's best results in 17 buckets, chosen by a hash of the song id, and answers
 * questions about them. A lookup goes from the id to its bucket through BucketOf, then by binary
 * search to the song, and from there through its list of bests. Within a bucket the songs stay
 * sorted by IsBefore, one for each id; search and insertion rely on that. After stored data is
 * read, Loaded has to run before a lookup, because it restores the number of slots and this order.
 */
#include "game/playerdata/records/song_record_data.h"

#include <algorithm>
#include <numeric>
#include <stdexcept>

#include "engine/base/format.h"

namespace Durazi {

int SongRecordBucket::UpperBound(std::string_view musicInfoId) const {
    return int(std::ranges::upper_bound(songRecordList, musicInfoId, IsBefore, &SongRecord::musicInfoId) -
               songRecordList.begin());
}
// A song that is present stands just before its upper bound. The second of three songs has the
// bound 2 and is found at 1; an id that sorts before the first has the bound 0, which makes the
// place -1.
const SongRecord* SongRecordBucket::GetSongRecord(std::string_view musicInfoId) const {
    int at = UpperBound(musicInfoId) - 1;
    return at >= 0 && songRecordList[size_t(at)].musicInfoId == musicInfoId ? &songRecordList[size_t(at)] : nullptr;
}
SongRecord& SongRecordBucket::GetOrCreateSongRecord(std::string_view musicInfoId) {
    if (auto* song = GetSongRecord(musicInfoId)) return const_cast<SongRecord&>(*song);
    // Inserting at the upper bound keeps the list sorted. It can move the other songs, so pointers
    // and references to songs of this bucket don't outlive it.
    return *songRecordList.insert(songRecordList.begin() + UpperBound(musicInfoId), {std::string(musicInfoId), {}});
}

static int Sum(const SongRecordBucket& bucket, int (SongRecord::*count)() const) {
    return std::accumulate(bucket.songRecordList.begin(), bucket.songRecordList.end(), 0,
                           [&](int sum, const SongRecord& song) { return sum + (song.*count)(); });
}
int SongRecordBucket::AllPerfectCount() const {
    return Sum(*this, &SongRecord::AllPerfectCount);
}
int SongRecordBucket::FullComboCount() const {
    return Sum(*this, &SongRecord::FullComboCount);
}
int SongRecordBucket::ClearCount() const {
    return Sum(*this, &SongRecord::ClearCount);
}

// Over the id's UTF-16 code units, as every server counts them.
int SongRecordData::GetHashedMusicInfoId(std::string_view musicInfoId) {
    int hash = 0;
    // Reducing at each step keeps the hash below 17 and the product far from overflow. For "ab",
    // 97 % 17 is 12, then (12 * 257 + 98) % 17 is 3.
    auto add = [&](uint32_t unit) { hash = int((uint32_t(hash) * 257 + unit) % buckets); };
    for (size_t i = 0; i < musicInfoId.size();) {
        uint8_t lead = uint8_t(musicInfoId[i++]);
        // The first byte of a UTF-8 sequence tells how many follow, and the mask on the next line
        // strips that mark: C3 A9 gives 3, then 3 * 64 + 41, which is E9. The loop also stops at
        // the end of an id that is cut off inside a character.
        int more = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : lead >= 0xC0 ? 1 : 0;
        uint32_t character = more ? lead & (0x3Fu >> more) : lead;
        for (; more > 0 && i < musicInfoId.size(); --more)
            character = character << 6 | (uint8_t(musicInfoId[i++]) & 0x3F);
        if (character < 0x10000) {
            add(character);
        } else {
            // Beyond 0xFFFF, UTF-16 takes two units: 0x1F600 is added as 0xD83D and 0xDE00.
            add(0xD800 + ((character - 0x10000) >> 10 & 0x3FF));
            add(0xDC00 + (character & 0x3FF));
        }
    }
    return hash;
}
std::string SongRecordData::GetBucketTitleKey(int index) {
    return engine::Format("{0}-{1}", titleDataKey, index);
}
const std::vector<std::string>& SongRecordData::AllBucketTitleKeys() {
    // Built once, at the first call. Position i holds the key of bucket i, from "songRecordData-0"
    // to "songRecordData-16".
    static const std::vector<std::string> keys = [] {
        std::vector<std::string> all;
        for (int i = 0; i < buckets; ++i) all.push_back(GetBucketTitleKey(i));
        return all;
    }();
    return keys;
}

void SongRecordData::Loaded() {
    // The old list is moved out, and its songs are filed again by their hash into 17 fresh slots,
    // whatever the length or order of the stored list.
    auto stored = std::exchange(bucketList_, std::vector<std::optional<SongRecordBucket>>(buckets));
    for (size_t i = 0; i < stored.size(); ++i) {
        if (!stored[i]) continue;
        if (i < buckets && !bucketList_[i]) bucketList_[i].emplace();  // an empty one stays
        for (auto& song : stored[i]->songRecordList) {
            SongRecord& kept = GetOrCreateSongRecord(song.musicInfoId);
            // When a song was stored twice, both copies meet in one record, so the bests are
            // merged instead of replaced.
            for (auto& best : song.allTimeBestList) kept.Merge(best);
        }
    }
}

// Creates the bucket on first use, which is why even GetSongRecord can't be const.
SongRecordBucket& SongRecordData::BucketOf(std::string_view musicInfoId) {
    auto& bucket = bucketList_[size_t(GetHashedMusicInfoId(musicInfoId))];
    return bucket ? *bucket : bucket.emplace();
}
const SongRecord* SongRecordData::GetSongRecord(std::string_view musicInfoId) {
    return BucketOf(musicInfoId).GetSongRecord(musicInfoId);
}
SongRecord& SongRecordData::GetOrCreateSongRecord(std::string_view musicInfoId) {
    return BucketOf(musicInfoId).GetOrCreateSongRecord(musicInfoId);
}

const AllTimeBestRecord* SongRecordData::GetAllTimeBestRecord(std::string_view musicInfoId, GameModeType mode,
                                                              BeatmapDifficulty difficulty) {
    return GetOrCreateSongRecord(musicInfoId).TryGetAllTimeBestRecord(mode, difficulty);
}
// Takes the first best of the mode in the song's list, whatever its difficulty.
const AllTimeBestRecord* SongRecordData::GetSingleAllTimeBestRecord(std::string_view musicInfoId, GameModeType mode) {
    if (auto* song = GetSongRecord(musicInfoId))
        for (auto& best : song->allTimeBestList)
            if (best.type == mode) return &best;
    return nullptr;
}
void SongRecordData::SetAllTimeBestRecord(std::string_view musicInfoId, const AllTimeBestRecord& allTimeBestRecord) {
    GetOrCreateSongRecord(musicInfoId).SetAllTimeBestRecord(allTimeBestRecord);
}
SongRecord::ChangeRecord SongRecordData::UpdateOrCreateAllTimeBest(std::string_view musicInfoId,
                                                                   const PlayRecord& playRecord) {
    return GetOrCreateSongRecord(musicInfoId).UpdateOrCreateAllTimeBestRecord(playRecord);
}

std::map<BeatmapDifficulty, GameStatsGrade> SongRecordData::GetGradesForMusic(std::string_view musicInfoId,
                                                                              GameModeType mode) {
    std::map<BeatmapDifficulty, GameStatsGrade> grades;
    if (auto* song = GetSongRecord(musicInfoId))
        for (auto& best : song->allTimeBestList)
            if (best.type == mode) grades[best.difficulty] = best.grade;
    return grades;
}

// Badges come before the grade, the higher one first, so a chart with both shows AllPerfect. The
// grade is looked at only when neither badge is there.
static ClearDotState DotState(const AllTimeBestRecord& best) {
    if (best.badges.Contains(SongBadge::AllPerfect)) return ClearDotState::AllPerfect;
    if (best.badges.Contains(SongBadge::FullCombo)) return ClearDotState::FullCombo;
    if (best.grade < GameStatsGrade::None || best.grade > GameStatsGrade::SPlus) throw std::out_of_range("Grade");
    return GameStatsGradeExtension::IsClear(best.grade) ? ClearDotState::Cleared : ClearDotState::NotCleared;
}
std::map<BeatmapDifficulty, ClearDotState> SongRecordData::GetDotStatesForMusic(std::string_view musicInfoId,
                                                                                GameModeType mode) {
    // Starts with all three difficulties, so a chart without a best shows as NotCleared;
    // GetGradesForMusic leaves it out instead.
    std::map<BeatmapDifficulty, ClearDotState> states{{BeatmapDifficulty::Easy, ClearDotState::NotCleared},
                                                      {BeatmapDifficulty::Normal, ClearDotState::NotCleared},
                                                      {BeatmapDifficulty::Hard, ClearDotState::NotCleared}};
    if (auto* song = GetSongRecord(musicInfoId))
        for (auto& best : song->allTimeBestList)
            if (best.type == mode) states[best.difficulty] = DotState(best);
    return states;
}

// Walks the existing buckets instead of going through BucketOf, so it creates nothing and can be
// const. Songs without a best for this chart are left out.
std::map<std::string, float> SongRecordData::GetAllAccuraciesForModeAndDifficulty(GameModeType mode,
                                                                                  BeatmapDifficulty difficulty) const {
    std::map<std::string, float> accuracies;
    for (auto* bucket : SongBucketNonNullList())
        for (auto& song : bucket->songRecordList)
            if (auto* best = song.TryGetAllTimeBestRecord(mode, difficulty))
                accuracies[song.musicInfoId] = best->CorrectedAccuracy();
    return accuracies;
}
std::vector<RatingConfig::SongBest> SongRecordData::GetAllAllTimeBestRecordForMode(GameModeType mode) const {
    std::vector<RatingConfig::SongBest> bests;
    for (auto* bucket : SongBucketNonNullList())
        for (auto& song : bucket->songRecordList)
            for (auto& best : song.allTimeBestList)
                if (best.type == mode) bests.emplace_back(song.musicInfoId, best);
    return bests;
}

// The pointers lead into bucketList_ and are void once Loaded replaces it. A position here is not
// a bucket's index, as empty slots are skipped.
std::vector<const SongRecordBucket*> SongRecordData::SongBucketNonNullList() const {
    std::vector<const SongRecordBucket*> list;
    for (auto& bucket : bucketList_)
        if (bucket) list.push_back(&*bucket);
    return list;
}

}  // namespace Durazi
