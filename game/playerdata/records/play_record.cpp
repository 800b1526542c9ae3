#include "game/playerdata/records/play_record.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "game/content/beatmap/note_item.h"

namespace Durazi {

void NoteCount::Fields(engine::FieldList& f) {
    f("nit", type)("c", count);
}
void GameStats::Fields(engine::FieldList& f) {
    f("mc", maxCombo)("a", accuracy)("grade", grade)("sa", badges)("h", hit)("m", miss)("mw", missWeight)("tn",
                                                                                                          totalNotes);
    f("tw", totalWeight)("p", perfect)("pw", perfectWeight)("g", good)("gw", goodWeight)("pp", perfectPercent);
    f("gp", goodPercent)("cp", calories)("l", life)("ncp", perfectCount)("ncg", goodCount)("ncm", missCount);
}

// To the nearest whole number, halves to the even one; cut to a range that no sum can leave.
static int Round(double value) {
    return int(std::nearbyint(std::clamp(value, 0.0, 1000.0)));
}

int GameStats::ExerciseExp() const {
    return GameStatsGradeExtension::IsClear(grade) ? std::min(15, Round(calories)) : 0;
}
int GameStats::SkillExp(int difficultyLevel) const {
    if (!GameStatsGradeExtension::IsClear(grade)) return 0;
    float skill = std::max(0.f, accuracy - 60) * float(difficultyLevel) / 40;
    return std::min(15, Round(skill) + 5);
}

void PlayRecord::Fields(engine::FieldList& f) {
    f("gmt", gameModeType)("d", difficulty)("dl", difficultyLevel)("mii", musicInfoId)("bii", beatmapInfoId)("ns",
                                                                                                             noteSpeed);
    f("bgs", gameStats)("p2", hasPlayer2)("p2bgs", player2GameStats)("dcs", dontCountStar)("em", expMultiplier);
    f("ds", durationSinceMusicStart)("py", playRecordYear)("pm", playRecordMonth)("pd", playRecordDay);
}

void GameStatsRecords::Fields(engine::FieldList& f) {
    f("nc", noteCounts)("ca", catchStats)("sl", slashStats)("p2", twoPlayerStats)("mc", lifeTimeMaxCombo);
    f("p0", percent0)("g0m1", good0Miss1)("g1m0", good1Miss0)("s3", speed3);
}

void GameStatsRecords::InsertPlayRecord(const PlayRecord& playRecord) {
    if (playRecord.hasPlayer2) {
        if (!playRecord.player2GameStats)
            throw std::invalid_argument("a play of two players has no statistics of player 2");
        InsertGameStatsP2(playRecord.gameStats, *playRecord.player2GameStats, twoPlayerStats);
    } else if (playRecord.gameModeType == GameModeType::Catch) {
        InsertGameStats(playRecord.gameStats, catchStats);
    } else if (playRecord.gameModeType == GameModeType::Slash) {
        InsertGameStats(playRecord.gameStats, slashStats);
    }
    if (std::abs(double(playRecord.noteSpeed) - 3) < 0.1) speed3 = true;
}

void GameStatsRecords::InsertPlayer(const GameStats& play) {
    for (auto& more : play.perfectCount) {
        auto found = std::ranges::find(noteCounts, more.type, &NoteCount::type);
        if (found == noteCounts.end())
            noteCounts.push_back(more);
        else
            found->count += more.count;
    }
    lifeTimeMaxCombo = std::max(lifeTimeMaxCombo, play.maxCombo);
    percent0 |= play.accuracy == 0;
    good0Miss1 |= play.good == 0 && play.miss == 1;
    good1Miss0 |= play.good == 1 && play.miss == 0;
}

static void CountBadges(const BitVector& badges, GameStatsRecords::AllTimeGameStats& counters) {
    counters.clear += badges.Contains(SongBadge::GradeC);
    counters.sPlus += badges.Contains(SongBadge::GradeSPlus);
    counters.fullCombo += badges.Contains(SongBadge::FullCombo);
    counters.allPerfect += badges.Contains(SongBadge::AllPerfect);
}
void GameStatsRecords::InsertGameStats(const GameStats& gameStats, AllTimeGameStats& allTimeGameStats) {
    InsertPlayer(gameStats);
    CountBadges(gameStats.badges, allTimeGameStats);
}
void GameStatsRecords::InsertGameStatsP2(const GameStats& gameStats, const GameStats& gameStatsP2,
                                         AllTimeGameStats& allTimeGameStats) {
    InsertPlayer(gameStats);
    InsertPlayer(gameStatsP2);
    CountBadges(gameStats.badges - (gameStats.badges - gameStatsP2.badges), allTimeGameStats);  // those of both
}

}  // namespace Durazi
