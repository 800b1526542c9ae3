// The player's activity calendar: how much was played on each day of the last week, and on which days of each month.
#pragma once
#include "game/playerdata/records/play_record.h"

namespace Durazi {

struct MonthActivities {
    int month = 0, year = 0;
    BitVector activities;  // day 1 is member 0
    bool operator==(const MonthActivities&) const = default;
    void Fields(engine::FieldList& f) { f("m", month)("y", year)("a", activities); }
};

struct ActivityTrackerData {
    static constexpr const char* titleKey = "ActivityTrackerData";
    static constexpr int numberOfDaysInOneWeek = 7;
    struct DayActivity {
        int day = 0, month = 0, year = 0;
        int playedTime = 0;  // seconds
        int calories = 0;    // kilocalories
        bool operator==(const DayActivity&) const = default;
        void Fields(engine::FieldList& f) { f("d", day)("m", month)("y", year)("t", playedTime)("c", calories); }
    };

    std::vector<DayActivity> lastWeekActivities;       // oldest first
    std::vector<MonthActivities> monthActivitiesList;  // in the order in which the months were first played

    DayActivity Today() const;
    // What a play adds to its day and to the totals, also a lost one. Whole numbers, so they agree.
    static DayActivity ActivityOf(const PlayRecord& playRecord);
    // Throws, and changes nothing, when the play has no valid date.
    void UpdateOrInsertActivityTrackerData(const PlayRecord& playRecord);
    void UpdateOrInsertActivityTrackerDataToWeekActivities(const DayActivity& dayActivity);
    void UpdateOrInsertActivityTrackerDataToMonthActivities(int year, int month, int day);
    static void CleanUpOldActivities(std::vector<DayActivity>& dayActivities,
                                     int64_t lastWeekTicks);  // before that date
    static ActivityTrackerData CreateEmptyInstance() { return {}; }

    bool operator==(const ActivityTrackerData&) const = default;
    void Fields(engine::FieldList& f) { f("l", lastWeekActivities)("c", monthActivitiesList); }
    void Loaded();  // leaves out days that never were
};

namespace SharedTimeUtils {
int64_t GetLocalTimeUtcOffsetInTicks();
// An offset beyond 12 hours counts as none.
int64_t GetReconstructedLocalTime(int64_t utcTicks, int64_t localTimeUtcOffsetInTicks);
}  // namespace SharedTimeUtils

}  // namespace Durazi
