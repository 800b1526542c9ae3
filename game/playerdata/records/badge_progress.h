// How far the player is on the way to each general badge.
#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "game/playerdata/records/play_record.h"

namespace Durazi {

enum class Badge {
    First250Combo,
    First500Combo,
    First750Combo,
    First1000Combo,
    Slash1Clear,
    Slash10Clear,
    Slash100Clear,
    Slash1000Clear,
    Slash1SPlus,
    Slash10SPlus,
    Slash100SPlus,
    Slash1000SPlus,
    Slash1FullCombo,
    Slash10FullCombo,
    Slash100FullCombo,
    Slash1000FullCombo,
    Slash1AllPerfect,
    Slash10AllPerfect,
    Slash100AllPerfect,
    Slash1000AllPerfect,
    Catch1Clear,
    Catch10Clear,
    Catch100Clear,
    Catch1000Clear,
    Catch1SPlus,
    Catch10SPlus,
    Catch100SPlus,
    Catch1000SPlus,
    Catch1FullCombo,
    Catch10FullCombo,
    Catch100FullCombo,
    Catch1000FullCombo,
    Catch1AllPerfect,
    Catch10AllPerfect,
    Catch100AllPerfect,
    Catch1000AllPerfect,
    TwoP1Clear,
    TwoP10Clear,
    TwoP100Clear,
    TwoP1000Clear,
    TwoP1SPlus,
    TwoP10SPlus,
    TwoP100SPlus,
    TwoP1000SPlus,
    TwoP1FullCombo,
    TwoP10FullCombo,
    TwoP100FullCombo,
    TwoP1000FullCombo,
    TwoP1AllPerfect,
    TwoP10AllPerfect,
    TwoP100AllPerfect,
    TwoP1000AllPerfect,
    Arrow1000,
    Touch1000,
    Frenzy100 = 55,
    Door1000,
    Avoid1000,
    Wheel1000,
    Arrow100000,
    Touch100000,
    Frenzy10000 = 62,
    Door100000,
    Avoid100000,
    Wheel100000,
    Calories100,
    Calories1000,
    Calories10000,
    Calories100000,
    Percent0,
    Good0Miss1,
    Good1Miss0,
    Rating75 = 74,
    Rating9,
    Rating10,
    Rating11,
    Speed3
};

using PlayerStatistics = std::map<std::string, int>;  // of PlayerServerData

// A progress and maximum of -1: the badge shows only whether it is achieved.
class IBadgeProgressCalculator {
public:
    virtual ~IBadgeProgressCalculator() = default;
    virtual int GetProgress(const GameStatsRecords& records, const PlayerStatistics& stats) const = 0;
    virtual int MaxProgress() const = 0;
    virtual bool IsAchieved(const GameStatsRecords& records, const PlayerStatistics& stats) const = 0;
};

// Something that is counted up to a number.
class BasicBadgeProgressCalculator : public IBadgeProgressCalculator {
public:
    explicit BasicBadgeProgressCalculator(int denominator) : denominator_(denominator) {}
    int GetProgress(const GameStatsRecords& records, const PlayerStatistics& stats) const final {
        return std::min(MaxProgress(), Count(records, stats));
    }
    int MaxProgress() const override { return denominator_; }
    bool IsAchieved(const GameStatsRecords& records, const PlayerStatistics& stats) const override {
        return Count(records, stats) >= denominator_;
    }

protected:
    virtual int Count(const GameStatsRecords& records, const PlayerStatistics& stats) const = 0;

private:
    int denominator_;
};

class MaxComboProgressCalculator final : public BasicBadgeProgressCalculator {
public:
    using BasicBadgeProgressCalculator::BasicBadgeProgressCalculator;

private:
    int Count(const GameStatsRecords& records, const PlayerStatistics&) const override {
        return records.lifeTimeMaxCombo;
    }
};

// Plays that earned a badge, in one kind of game.
class AllTimeGameStatsBadgeProgressCalculator final : public BasicBadgeProgressCalculator {
public:
    enum class GameType { Catch, Slash, TwoPlayer };
    using Counter = int GameStatsRecords::AllTimeGameStats::*;
    AllTimeGameStatsBadgeProgressCalculator(GameType gameType, Counter counter, int denominator)
        : BasicBadgeProgressCalculator(denominator), gameType_(gameType), counter_(counter) {}

private:
    int Count(const GameStatsRecords& records, const PlayerStatistics&) const override;
    GameType gameType_;
    Counter counter_;
};

// Notes of some types that were hit perfectly.
class NoteItemTypesCountBadgeProgressCalculator final : public BasicBadgeProgressCalculator {
public:
    NoteItemTypesCountBadgeProgressCalculator(std::vector<NoteItemType> noteItemTypes, int denominator)
        : BasicBadgeProgressCalculator(denominator), noteItemTypes_(std::move(noteItemTypes)) {}

private:
    int Count(const GameStatsRecords& records, const PlayerStatistics&) const override;
    std::vector<NoteItemType> noteItemTypes_;
};

class StatisticsBadgeProgressCalculator final : public BasicBadgeProgressCalculator {
public:
    StatisticsBadgeProgressCalculator(std::string statsName, int denominator, bool hasProgress)
        : BasicBadgeProgressCalculator(denominator), statsName_(std::move(statsName)), hasProgress_(hasProgress) {}
    int MaxProgress() const override { return hasProgress_ ? BasicBadgeProgressCalculator::MaxProgress() : -1; }

private:
    int Count(const GameStatsRecords&, const PlayerStatistics& stats) const override;
    std::string statsName_;
    bool hasProgress_;
};

// One of the curiosities of a lifetime.
class GameStatsFieldBadgeProgressCalculator final : public IBadgeProgressCalculator {
public:
    using Flag = bool GameStatsRecords::*;
    explicit GameStatsFieldBadgeProgressCalculator(Flag flag) : flag_(flag) {}
    int GetProgress(const GameStatsRecords&, const PlayerStatistics&) const override { return -1; }
    int MaxProgress() const override { return -1; }
    bool IsAchieved(const GameStatsRecords& records, const PlayerStatistics&) const override { return records.*flag_; }

private:
    Flag flag_;
};

namespace BadgeProgressCalculators {
using Map = std::map<Badge, std::unique_ptr<const IBadgeProgressCalculator>>;
const Map& CalculatorMap();  // one for each badge
}  // namespace BadgeProgressCalculators

}  // namespace Durazi
