#include "game/playerdata/records/badge_progress.h"

#include "game/content/beatmap/note_item.h"
#include "game/playerdata/records/player_server_data.h"

namespace Durazi {

int AllTimeGameStatsBadgeProgressCalculator::Count(const GameStatsRecords& records, const PlayerStatistics&) const {
    switch (gameType_) {
        case GameType::Catch:
            return records.catchStats.*counter_;
        case GameType::Slash:
            return records.slashStats.*counter_;
        case GameType::TwoPlayer:
            return records.twoPlayerStats.*counter_;
    }
    throw std::out_of_range("gameType");
}

int NoteItemTypesCountBadgeProgressCalculator::Count(const GameStatsRecords& records, const PlayerStatistics&) const {
    int sum = 0;
    for (auto& entry : records.noteCounts)
        if (std::ranges::find(noteItemTypes_, entry.type) != noteItemTypes_.end()) sum += entry.count;
    return sum;
}

int StatisticsBadgeProgressCalculator::Count(const GameStatsRecords&, const PlayerStatistics& stats) const {
    auto found = stats.find(statsName_);
    return found == stats.end() ? 0 : found->second;
}

static BadgeProgressCalculators::Map ComputeCalculatorMap() {
    using AllTime = AllTimeGameStatsBadgeProgressCalculator;
    using Counters = GameStatsRecords::AllTimeGameStats;
    using Notes = NoteItemTypesCountBadgeProgressCalculator;
    using Statistics = StatisticsBadgeProgressCalculator;
    using Curiosity = GameStatsFieldBadgeProgressCalculator;
    using enum NoteItemType;

    BadgeProgressCalculators::Map map;
    auto add = [&](Badge badge, auto calculator) {
        map.emplace(badge, std::make_unique<decltype(calculator)>(std::move(calculator)));
    };
    auto after = [](Badge first, int places) { return Badge(int(first) + places); };

    for (int i = 0; i < 4; ++i) add(after(Badge::First250Combo, i), MaxComboProgressCalculator(250 * (i + 1)));

    // Four counters for each kind of game, and four steps for each counter, in the order of the badges.
    constexpr std::pair<Badge, AllTime::GameType> games[] = {{Badge::Slash1Clear, AllTime::GameType::Slash},
                                                             {Badge::Catch1Clear, AllTime::GameType::Catch},
                                                             {Badge::TwoP1Clear, AllTime::GameType::TwoPlayer}};
    constexpr AllTime::Counter counters[] = {&Counters::clear, &Counters::sPlus, &Counters::fullCombo,
                                             &Counters::allPerfect};
    constexpr int steps[] = {1, 10, 100, 1000};
    for (auto [first, gameType] : games)
        for (int i = 0; i < 16; ++i) add(after(first, i), AllTime(gameType, counters[i / 4], steps[i % 4]));

    add(Badge::Arrow1000, Notes({Arrow}, 1000));
    add(Badge::Arrow100000, Notes({Arrow}, 100000));
    add(Badge::Touch1000, Notes({SingleCatch, DoubleCatch, SlideCatch}, 1000));
    add(Badge::Touch100000, Notes({SingleCatch, DoubleCatch, SlideCatch}, 100000));
    add(Badge::Frenzy100, Notes({Crazy}, 100));
    add(Badge::Frenzy10000, Notes({Crazy}, 10000));
    add(Badge::Door1000, Notes({Door, Hold}, 1000));
    add(Badge::Door100000, Notes({Door, Hold}, 100000));
    add(Badge::Avoid1000, Notes({Avoid}, 1000));
    add(Badge::Avoid100000, Notes({Avoid}, 100000));
    add(Badge::Wheel1000, Notes({Wheel}, 1000));
    add(Badge::Wheel100000, Notes({Wheel}, 100000));

    constexpr int calories[] = {100, 1000, 10000, 100000};
    for (int i = 0; i < 4; ++i)
        add(after(Badge::Calories100, i), Statistics(PlayerServerData::caloriesStatsName, calories[i], true));
    constexpr int ratings[] = {1500, 1800, 2000, 2200};
    for (int i = 0; i < 4; ++i)
        add(after(Badge::Rating75, i), Statistics(PlayerServerData::finalRatingStatsName, ratings[i], false));

    add(Badge::Percent0, Curiosity(&GameStatsRecords::percent0));
    add(Badge::Good0Miss1, Curiosity(&GameStatsRecords::good0Miss1));
    add(Badge::Good1Miss0, Curiosity(&GameStatsRecords::good1Miss0));
    add(Badge::Speed3, Curiosity(&GameStatsRecords::speed3));
    return map;
}

const BadgeProgressCalculators::Map& BadgeProgressCalculators::CalculatorMap() {
    static const Map map = ComputeCalculatorMap();
    return map;
}

}  // namespace Durazi
