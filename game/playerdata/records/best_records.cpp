/*
 * Keeps the best result of each chart and derives the skill rating from it. A play is turned into
 * a best record, which Merge either adds to its song or folds into the existing one through
 * Improve. For the rating, the chart's level is looked up in the configuration, multiplied by
 * accuracy and a factor for the grade, and offered to a bounded ascending list whose sum is the
 * total. The level lookup is a binary search, so RatingConfig::Loaded must have sorted the songs
 * first, with the same IsBefore.
 */
#include "game/playerdata/records/best_records.h"

#include <algorithm>
#include <numeric>
#include <stdexcept>

#include "engine/base/format.h"
#include "game/playerdata/records/song_record_data.h"

namespace Durazi {

bool IsBefore(std::string_view a, std::string_view b) {
    auto [x, y] = std::ranges::mismatch(a, b);
    // One text ended: a proper prefix comes first, and equal texts are not before each other, as
    // sorting and searching require.
    if (x == a.end() || y == b.end()) return x == a.end() && y != b.end();
    // UTF-8 sorts alike, but for characters written as surrogates (they begin with F0 or more): these come before
    // those from U+E000 on (they begin with EE or EF).
    uint8_t first = uint8_t(*x), second = uint8_t(*y);
    // For example U+1F600 (F0 9F 98 80) comes before U+FF01 (EF BC 81), since its first UTF-16
    // unit is D83D. Plain byte order would say the opposite. Later bytes of a UTF-8 character lie
    // between 80 and BF, so they cannot trigger these two cases.
    if (first >= 0xF0 && (second == 0xEE || second == 0xEF)) return true;
    if (second >= 0xF0 && (first == 0xEE || first == 0xEF)) return false;
    return first < second;
}

float AllTimeBestRecord::CorrectedAccuracy() const {
    // Badges are collected over all plays, so one all perfect play is enough, whatever accuracy is
    // stored.
    return badges.Contains(SongBadge::AllPerfect) ? 100 : accuracy;
}

// ---- the rating of a chart

void RatingConfig::Loaded() {
    // GetDifficultyLevel searches by halves and would miss songs in any other order. The sort is
    // stable, so of two entries with the same id the one listed first is found.
    std::ranges::stable_sort(musicBeatmapInfos, IsBefore, &MusicBeatmapInfo::musicInfoId);
}

AccuracyGrade RatingConfig::AccuracyToGrade(GameStatsGrade grade, float accuracy, const BitVector& badges) {
    // The order of the tests matters: the badge beats the accuracy, and the accuracy beats the
    // play's grade. An unknown grade therefore throws only when neither of the first two has
    // decided.
    if (badges.Contains(SongBadge::AllPerfect)) return AccuracyGrade::GradeAP;
    if (accuracy >= 99.5f) return AccuracyGrade::Grade995;
    if (grade < GameStatsGrade::F || grade > GameStatsGrade::SPlus)
        throw std::out_of_range("gameStatsGrade: Unknown Grade");
    // The two enums run in opposite directions: a play's grade of value 10 becomes 2, GradeSPlus,
    // and one of value 1 becomes 11, GradeF.
    return AccuracyGrade(12 - int(grade));
}

int RatingConfig::GetFactor(AccuracyGrade accuracyGrade) const {
    auto found = std::ranges::find(factorMap, accuracyGrade, &RatingFactor::accuracyGrade);
    if (found == factorMap.end())
        throw std::out_of_range(engine::Format("no factor for accuracy grade {0}", accuracyGrade));
    return found->factor;
}

int RatingConfig::GetDifficultyLevel(GameModeType mode, BeatmapDifficulty difficulty,
                                     std::string_view musicInfoId) const {
    auto song = std::ranges::lower_bound(musicBeatmapInfos, musicInfoId, IsBefore, &MusicBeatmapInfo::musicInfoId);
    // The search yields the first song that is not before the wanted one, which may be a different
    // song, so the id is compared too. This comes before the check of the mode: an unlisted song
    // gives -1 for any mode.
    if (song == musicBeatmapInfos.end() || song->musicInfoId != musicInfoId) return -1;
    if (mode != GameModeType::Slash && mode != GameModeType::Catch) throw std::out_of_range("gameModeType");
    bool isCatch = mode == GameModeType::Catch;
    switch (difficulty) {
        case BeatmapDifficulty::Easy:
            return isCatch ? song->catchEasy : song->slashEasy;
        case BeatmapDifficulty::Normal:
            return isCatch ? song->catchNormal : song->slashNormal;
        case BeatmapDifficulty::Hard:
            return isCatch ? song->catchHard : song->slashHard;
    }
    // Reached only with a difficulty outside the three cases.
    throw std::out_of_range("difficulty");
}

int RatingConfig::CalculateRating(int difficultyLevel, float accuracy, GameStatsGrade grade,
                                  const BitVector& badges) const {
    float factor = float(GetFactor(AccuracyToGrade(grade, accuracy, badges)));
    // Level 10, accuracy 95, factor 100 and 20 accountable songs give 950, 9.5, 950 and 47.5, cut
    // to 47. Another order of the float operations can round differently, and the cut to a whole
    // number may then lose or gain a point.
    return int(float(difficultyLevel) * accuracy / 100 * factor /
               float(accountableSongs));  // in this order, as servers do
}

BestRatingRecords RatingConfig::CalculateRatingFromAllTimeBestRecords(const std::vector<SongBest>& bests) const {
    // InsertRatingRecord keeps the list sorted and bounded, so the bests may come in any order. An
    // unlisted song is offered with rating 0 and enters only while there is room.
    BestRatingRecords records;
    for (auto& [musicInfoId, best] : bests)
        records.InsertRatingRecord(best.type, best.difficulty, musicInfoId,
                                   SongRecord::CalculateRating(musicInfoId, best, *this), accountableSongs);
    return records;
}

int SongRecord::CalculateRating(const PlayRecord& play, const RatingConfig& ratingConfig) {
    int level = ratingConfig.GetDifficultyLevel(play.gameModeType, play.difficulty, play.musicInfoId);
    if (level < 0) return 0;
    // A single play is rated with its accuracy as it stands, while the overload for bests takes
    // CorrectedAccuracy.
    return ratingConfig.CalculateRating(level, play.gameStats.accuracy, play.gameStats.grade, play.gameStats.badges);
}
int SongRecord::CalculateRating(std::string_view musicInfoId, const AllTimeBestRecord& best,
                                const RatingConfig& ratingConfig) {
    int level = ratingConfig.GetDifficultyLevel(best.type, best.difficulty, musicInfoId);
    // A negative level must not reach the formula, so it ends here as a rating of 0, before any
    // grade or factor is looked up.
    return level < 0 ? 0 : ratingConfig.CalculateRating(level, best.CorrectedAccuracy(), best.grade, best.badges);
}

// ---- the bests of a song

int SongRecord::AllPerfectCount() const {
    // This and the next two count charts, not songs: a song played in both modes on three
    // difficulties can add up to 6.
    return int(
        std::ranges::count_if(allTimeBestList, [](auto& best) { return best.badges.Contains(SongBadge::AllPerfect); }));
}
int SongRecord::FullComboCount() const {
    return int(
        std::ranges::count_if(allTimeBestList, [](auto& best) { return best.badges.Contains(SongBadge::FullCombo); }));
}
int SongRecord::ClearCount() const {
    return int(std::ranges::count_if(allTimeBestList, GameStatsGradeExtension::IsClear, &AllTimeBestRecord::grade));
}

// The pointer leads into allTimeBestList, so adding a record to the song may leave it dangling.
// Null means the chart has no best yet.
const AllTimeBestRecord* SongRecord::TryGetAllTimeBestRecord(GameModeType mode, BeatmapDifficulty difficulty) const {
    for (auto& best : allTimeBestList)
        if (best.type == mode && best.difficulty == difficulty) return &best;
    return nullptr;
}
static AllTimeBestRecord* Find(SongRecord& song, GameModeType mode, BeatmapDifficulty difficulty) {
    // Casting const away is allowed because the song itself came in as a mutable reference.
    return const_cast<AllTimeBestRecord*>(song.TryGetAllTimeBestRecord(mode, difficulty));
}

// Replaces the whole record, even by a worse one; Merge is the one that keeps the better values.
void SongRecord::SetAllTimeBestRecord(const AllTimeBestRecord& record) {
    if (auto* best = Find(*this, record.type, record.difficulty))
        *best = record;
    else
        allTimeBestList.push_back(record);
}

AllTimeBestRecord SongRecord::CreateAllTimeBestRecord(const PlayRecord& play) {
    auto& stats = play.gameStats;
    // The values are in the order of AllTimeBestRecord's fields and must follow it when fields are
    // added or moved.
    return {play.gameModeType, play.difficulty, stats.grade, stats.accuracy, stats.maxCombo, stats.badges};
}

static SongRecord::ChangeRecord Improve(AllTimeBestRecord& best, const AllTimeBestRecord& result) {
    // The comparisons come before the best is changed, or none would find an improvement.
    // Equalling a best does not count as one.
    SongRecord::ChangeRecord change{.gradeUpdated = result.grade > best.grade,
                                    .accuracyUpdated = result.accuracy > best.accuracy,
                                    .maxComboUpdated = result.maxCombo > best.maxCombo,
                                    .newBadges = {}};
    if (result.badges.Count() > 0) {
        // Must precede the union, after which no badge would be new any more.
        change.newBadges = result.badges - best.badges;
        best.badges.UnionWith(result.badges);
    }
    // Each number is raised by itself: a best of 97.5 percent and combo 300 with a result of 98
    // and 250 becomes 98 and 300, and only accuracyUpdated is set.
    best.grade = std::max(best.grade, result.grade);
    best.accuracy = std::max(best.accuracy, result.accuracy);
    best.maxCombo = std::max(best.maxCombo, result.maxCombo);
    return change;
}
// The caller must pass the best of the same chart, since mode and difficulty are not compared
// here.
SongRecord::ChangeRecord SongRecord::UpdateAllTimeBestRecord(const PlayRecord& play, AllTimeBestRecord& currentBest) {
    return Improve(currentBest, CreateAllTimeBestRecord(play));
}

SongRecord::ChangeRecord SongRecord::Merge(const AllTimeBestRecord& result) {
    if (auto* best = Find(*this, result.type, result.difficulty)) return Improve(*best, result);
    allTimeBestList.push_back(result);
    // The first result on a chart counts as an improvement in everything, and all its badges are
    // new.
    return {true, true, true, result.badges};
}
SongRecord::ChangeRecord SongRecord::UpdateOrCreateAllTimeBestRecord(const PlayRecord& play) {
    return Merge(CreateAllTimeBestRecord(play));
}

// ---- the best ratings of a mode

int BestRatingRecords::RatingRecord::CompareTo(const RatingRecord& other) const {
    if (rating != other.rating) return rating < other.rating ? -1 : 1;
    // Equal ratings are told apart by id, so 0 means that both rating and id are the same.
    return IsBefore(beatmapInfoId, other.beatmapInfoId) ? -1 : IsBefore(other.beatmapInfoId, beatmapInfoId) ? 1 : 0;
}

std::string BestRatingRecords::GetGameModeTitleKey(GameModeType mode) {
    return std::string(titleKey) + (mode == GameModeType::Catch ? "Catch" : "Slash");
}
std::string BestRatingRecords::GetBeatmapInfoId(GameModeType mode, BeatmapDifficulty difficulty,
                                                std::string_view musicInfoId) {
    static constexpr const char* difficulties[] = {"easy", "normal", "hard"};
    // The names are indexed by the enum's value, so the order of the array must match it. Catch
    // and Hard for "lanterns-up" give "catch-hard-lanterns-up"; an unknown difficulty leaves the
    // middle part empty.
    bool isKnown = difficulty >= BeatmapDifficulty::Easy && difficulty <= BeatmapDifficulty::Hard;
    return engine::Format("{0}-{1}-{2}", mode == GameModeType::Catch ? "catch" : "slash",
                          isKnown ? difficulties[int(difficulty)] : "", musicInfoId);
}

int BestRatingRecords::Total() const {
    return std::accumulate(bestRatingRecordsList.begin(), bestRatingRecordsList.end(), 0,
                           [](int sum, auto& record) { return sum + record.rating; });
}

int BestRatingRecords::InsertRatingRecord(GameModeType mode, BeatmapDifficulty difficulty, std::string_view musicInfoId,
                                          int rating, int maxListLength) {
    auto& list = bestRatingRecordsList;
    std::string id = GetBeatmapInfoId(mode, difficulty, musicInfoId);
    int dropped = 0;
    // The chart is looked up before the length is checked, so it never appears twice and can
    // improve in a full list without pushing out another.
    if (auto known = std::ranges::find(list, id, &RatingRecord::beatmapInfoId); known != list.end()) {
        if (known->rating >= rating) return 0;
        dropped = known->rating;
        list.erase(known);
    } else if (int(list.size()) >= maxListLength) {
        // The list ascends, so its front is the lowest rating and the one to beat. The test for an
        // empty list covers a maximum length of 0.
        if (list.empty() || list.front().rating >= rating) return 0;
        dropped = list.front().rating;
        list.erase(list.begin());
    }
    // Searched only now, because erasing would invalidate the position. With room for 3, a new
    // chart of 50 offered to 40, 50, 60 pushes out the 40 and goes before the old 50. The result
    // is 10, and the total rises from 150 to 160.
    auto place = std::ranges::find_if(list, [&](auto& record) { return record.rating >= rating; });
    list.insert(place, {std::move(id), rating});
    return rating - dropped;
}

BestRatingRecords::BothModes BestRatingRecords::CreateFromSongRecordBuckets(
    const std::vector<std::optional<SongRecordBucket>>& buckets, const RatingConfig& ratingConfig) {
    BothModes both;
    for (auto& bucket : buckets) {
        // A bucket may be absent; it adds nothing.
        if (!bucket) continue;
        for (auto& song : bucket->songRecordList)
            for (auto& best : song.allTimeBestList) {
                auto& records = best.type == GameModeType::Catch ? both.catchRecords : both.slashRecords;
                // Each mode has its own list, so the limit of accountable songs applies to each
                // separately.
                records.InsertRatingRecord(best.type, best.difficulty, song.musicInfoId,
                                           SongRecord::CalculateRating(song.musicInfoId, best, ratingConfig),
                                           ratingConfig.accountableSongs);
            }
    }
    return both;
}

}  // namespace Durazi
