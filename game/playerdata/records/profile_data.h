// What the player did today, and other small records of this device.
#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/async/event.h"
#include "engine/objects/fields.h"

namespace Durazi {

// Calories and counts of the daily missions. They begin anew at local midnight.
class ProfileData {
public:
    static constexpr const char* dataKey = "profileData";
    engine::Event<> DataChanged;  // also when a new day has emptied it

    float TodayCalories() const { return todayCalories_; }  // kilocalories, as they were at the last change
    int64_t LastLoggedUtcTimeInTicks() const { return lastLoggedUtcTime_; }
    const std::vector<int>& NCountByDailyMissionIndex() const { return missionCounts_; }
    int GetNCountForMission(int missionIndex) const;

    // These first forget what belongs to an earlier day.
    float TodayCaloriesInLocalTime();
    void SetTodayCalories(int kCal);
    void IncreaseCountForDailyMission(int missionIndex);
    void ResetConsecutiveCountForDailyMission(int missionIndex);
    void CleanUpExpiredData();

    bool DataIsExpired() const;
    void Fields(engine::FieldList& f) {
        f("lltc", todayCalories_)("lltcutit", lastLoggedUtcTime_)("ltuoit", localTimeUtcOffset_);
        f("ncbdmi", missionCounts_)("nccbdmi", unused_);
    }

private:
    int& CountOf(int missionIndex);
    void HandleDataChanged();

    float todayCalories_ = 0;
    int64_t lastLoggedUtcTime_ = 0, localTimeUtcOffset_ = 0;  // ticks, of the last change
    std::vector<int> missionCounts_, unused_;
};

// Which chapters of which books the player has cleared.
struct BookJourneyData {
    struct BookProgress {
        std::set<std::string> clearedChapterIds;
        bool ClearChapter(const std::string& chapterId) { return clearedChapterIds.insert(chapterId).second; }  // new?
        void Fields(engine::FieldList& f) { FIELDS(f, clearedChapterIds); }
    };
    std::set<std::string> unlockedBookIds;
    std::map<std::string, BookProgress> progressByBookId;

    BookProgress& GetOrCreateBookProgress(const std::string& bookId) { return progressByBookId[bookId]; }
    int PlayedBookCount() const;  // with a cleared chapter
    int ClearedChapterCount() const;
    void Fields(engine::FieldList& f) { FIELDS(f, unlockedBookIds, progressByBookId); }
};

struct InstallationInfo {
    std::string installationId;
    int64_t firstAppOpenDateTime = 0;  // ticks of local time
    int resetCount = 0;                // by the player, to a factory state
    void Fields(engine::FieldList& f) { FIELDS(f, installationId, firstAppOpenDateTime, resetCount); }
};

}  // namespace Durazi
