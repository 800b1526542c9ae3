/*
 * Keeps today's calories and mission counts by clearing them once the local day has changed. Each
 * change goes through CleanUpExpiredData first and HandleDataChanged last, which stamps the time
 * and raises the event. The book counts at the end are computed afresh on each call.
 */
#include "game/playerdata/records/profile_data.h"

#include <algorithm>

#include "engine/base/clock.h"
#include "game/playerdata/records/activity_tracker.h"

namespace Durazi {

// The day is that of the time zone in which something changed last.
bool ProfileData::DataIsExpired() const {
    // Whole days of local time are compared, not a span of 24 hours: 23:00 and 01:00 are two hours
    // apart but differ by one day.
    auto day = [&](int64_t utcTicks) {
        return SharedTimeUtils::GetReconstructedLocalTime(utcTicks, localTimeUtcOffset_) / engine::Clock::ticksPerDay;
    };
    return day(engine::CurrentClock().UtcTicks()) != day(lastLoggedUtcTime_);
}
void ProfileData::CleanUpExpiredData() {
    if (!DataIsExpired()) return;
    todayCalories_ = 0;
    missionCounts_.clear();
    HandleDataChanged();
}
void ProfileData::HandleDataChanged() {
    // Time and offset are set before the event is raised, so a handler that asks for today's
    // values doesn't find them expired again.
    lastLoggedUtcTime_ = engine::CurrentClock().UtcTicks();
    localTimeUtcOffset_ = SharedTimeUtils::GetLocalTimeUtcOffsetInTicks();
    DataChanged.Raise();
}

float ProfileData::TodayCaloriesInLocalTime() {
    CleanUpExpiredData();
    return todayCalories_;
}
void ProfileData::SetTodayCalories(int kCal) {
    CleanUpExpiredData();
    todayCalories_ = float(kCal);
    HandleDataChanged();
}

int ProfileData::GetNCountForMission(int missionIndex) const {
    // A negative index turns into a huge unsigned number, so it reads 0 like one past the end.
    return size_t(missionIndex) < missionCounts_.size() ? missionCounts_[size_t(missionIndex)] : 0;
}
int& ProfileData::CountOf(int missionIndex) {
    // The list grows but never shrinks here: index 2 with one count stored gives three entries,
    // the new ones 0. The index must not be negative.
    missionCounts_.resize(std::max(missionCounts_.size(), size_t(missionIndex) + 1));
    return missionCounts_[size_t(missionIndex)];
}
void ProfileData::IncreaseCountForDailyMission(int missionIndex) {
    // Cleaning up has to come before the count is touched, or the new count would be wiped along
    // with yesterday's.
    CleanUpExpiredData();
    ++CountOf(missionIndex);
    HandleDataChanged();
}
void ProfileData::ResetConsecutiveCountForDailyMission(int missionIndex) {
    CleanUpExpiredData();
    CountOf(missionIndex) = 0;
    HandleDataChanged();
}

int BookJourneyData::PlayedBookCount() const {
    return int(
        std::ranges::count_if(progressByBookId, [](auto& book) { return !book.second.clearedChapterIds.empty(); }));
}
int BookJourneyData::ClearedChapterCount() const {
    int count = 0;
    for (auto& [id, book] : progressByBookId) count += int(book.clearedChapterIds.size());
    return count;
}

}  // namespace Durazi
