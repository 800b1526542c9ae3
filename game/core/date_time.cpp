/*
 * Converts a count of 100 ns ticks to text and back, with the chrono calendar doing the work in
 * both directions.
 */
#include "game/core/date_time.h"

#include <chrono>
#include <cstdio>

namespace Durazi {

using namespace std::chrono;
using Ticks = duration<int64_t, std::ratio<1, 10'000'000>>;
constexpr sys_days firstDay = year(1) / January / 1;

std::string UDateTime::dateTime() const {
    Ticks since(ticks);
    auto day = floor<days>(since);
    year_month_day date(firstDay + day);
    hh_mm_ss time(since - day);
    char text[64];
    int end = std::snprintf(text, sizeof text, "%04d-%02u-%02u %02d:%02d:%02d", int(date.year()),
                            unsigned(date.month()), unsigned(date.day()), int(time.hours().count()),
                            int(time.minutes().count()), int(time.seconds().count()));
    // One digit for each tick, and nothing for a whole second: 5,000,000 ticks are written as
    // ".5000000".
    if (auto part = time.subseconds().count()) std::snprintf(text + end, sizeof text - end, ".%07d", int(part));
    return text;
}

bool UDateTime::SetDateTime(std::string_view text) {
    int y = 0, hour = 0, minute = 0, end = 0;
    unsigned m = 0, d = 0;
    double second = 0;
    std::string copy(text);
    // Each %n notes how far the reading got and is not counted in the result. So `end` equals the
    // length only if the text stops right after the day (3 found), the minutes (5) or the seconds
    // (6).
    int found = std::sscanf(copy.c_str(), "%4d-%2u-%2u%n %2d:%2d%n:%lf%n", &y, &m, &d, &end, &hour, &minute, &end,
                            &second, &end);
    year_month_day date{year(y), month(m), day(d)};
    if (found < 3 || found == 4 || end != int(copy.size()) || y < 1 || !date.ok()) return false;
    // The seconds are tested in the negative so that a NaN, which %lf accepts, is refused too.
    if (hour < 0 || hour > 23 || minute < 0 || minute > 59 || !(second >= 0 && second < 60)) return false;
    // Assigned only after all the checks, so a refused text leaves the old moment. 1.5 seconds add
    // 15,000,000 ticks.
    ticks = Ticks(sys_days(date) - firstDay + hours(hour) + minutes(minute)).count() + std::llround(second * 1e7);
    return true;
}

}  // namespace Durazi
