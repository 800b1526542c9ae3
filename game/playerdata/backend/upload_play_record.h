// The one operation that turns a play into progress: best records, stars, experience, skill rating.
#pragma once
#include "game/playerdata/backend/cloud_records.h"
#include "game/playerdata/records/activity_tracker.h"

namespace Durazi {

struct UploadPlayRecordRequest : BaseRequest {
    PlayRecord playRecord;
    bool isChapter = false;  // brings time and calories, nothing else
    std::string playId;      // an upload that is repeated counts once; no member of the record
    void Fields(engine::FieldList& f) {
        BaseRequest::Fields(f);
        f("pr", playRecord)("ch", isChapter);
    }
};

struct UploadPlayRecordResponse : BaseResponse {
    AllTimeBestRecord allTimeBestRecord;  // of the chart, after the play
    float calories = 0;
    float playedTime = 0;  // seconds
    bool gradeUpdated = false, accuracyUpdated = false, maxComboUpdated = false;
    BitVector newBadges;  // a star each
    int totalStars = 0;   // this one and the other totals are filled in by the backend
    int newExperience = 0;
    int totalExperience = 0;
    int modeRatingDelta = 0, newModeRating = 0;
    int newFinalRating = 0;

    bool HasChange() const { return gradeUpdated || accuracyUpdated || maxComboUpdated || newBadges.Count() > 0; }
    void Fields(engine::FieldList& f) {
        f("atbd", allTimeBestRecord)("cal", calories)("pt", playedTime)("gu", gradeUpdated)("au", accuracyUpdated);
        f("mcu", maxComboUpdated)("hnb", newBadges)("ts", totalStars)("ne", newExperience)("te", totalExperience);
        f("mrd", modeRatingDelta)("nmr", newModeRating)("nfr", newFinalRating);
    }
};

struct UploadPlayRecordExecutor {
    // Changes the four records in place; the caller stores those it keeps. When it throws, none has changed.
    static UploadPlayRecordResponse Run(const UploadPlayRecordRequest& request, SongRecordData& songRecordData,
                                        BestRatingRecords& bestRatingRecords, const RatingConfig& ratingConfig,
                                        GameStatsRecords& gameStatsRecords, ActivityTrackerData& activityTrackerData);
};

}  // namespace Durazi
