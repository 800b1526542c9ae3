#include "game/playerdata/backend/upload_play_record.h"

#include <array>
#include <charconv>
#include <stdexcept>

namespace Durazi {

// "2.0.1": two to four numbers. One that is left out counts as less than 0, so "2.0" is older than 2.0.0.
using Version = std::array<int, 4>;
static Version ParseVersion(std::string_view text) {
    Version version;
    version.fill(-1);
    size_t count = 0;
    for (const char *at = text.data(), *end = at + text.size();; ++at, ++count) {
        if (count == version.size()) break;
        auto [next, error] = std::from_chars(at, end, version[count]);
        if (error != std::errc() || version[count] < 0) break;
        at = next;
        if (at == end && count >= 1) return version;
        if (at == end || *at != '.') break;
    }
    throw std::invalid_argument("'" + std::string(text) + "' is no version");
}

UploadPlayRecordResponse UploadPlayRecordExecutor::Run(
    const UploadPlayRecordRequest& request, SongRecordData& songRecordData, BestRatingRecords& bestRatingRecords,
    const RatingConfig& ratingConfig, GameStatsRecords& gameStatsRecords, ActivityTrackerData& activityTrackerData) {
    const PlayRecord& play = request.playRecord;

    // First all that can fail, so that a refused upload leaves the records as they were and can be sent again.
    Version version = ParseVersion(request.clientAppVersion);
    int rating = SongRecord::CalculateRating(play, ratingConfig);
    GameStatsRecords newStats = gameStatsRecords;
    if (version >= Version{1, 5, 0, -1}) newStats.InsertPlayRecord(play);
    ActivityTrackerData newActivities = activityTrackerData;
    if (version >= Version{2, 0, 0, -1}) newActivities.UpdateOrInsertActivityTrackerData(play);

    UploadPlayRecordResponse response;
    const auto activity = ActivityTrackerData::ActivityOf(play);
    response.calories = float(activity.calories);
    response.playedTime = float(activity.playedTime);
    activityTrackerData = std::move(newActivities);
    response.newModeRating = bestRatingRecords.Total();
    if (request.isChapter) return response;

    SongRecord& song = songRecordData.GetOrCreateSongRecord(play.musicInfoId);
    auto change = song.UpdateOrCreateAllTimeBestRecord(play);
    if (rating >= 1)
        response.modeRatingDelta = bestRatingRecords.InsertRatingRecord(
            play.gameModeType, play.difficulty, play.musicInfoId, rating, ratingConfig.accountableSongs);
    gameStatsRecords = std::move(newStats);

    response.allTimeBestRecord = *song.TryGetAllTimeBestRecord(play.gameModeType, play.difficulty);
    response.gradeUpdated = change.gradeUpdated;
    response.accuracyUpdated = change.accuracyUpdated;
    response.maxComboUpdated = change.maxComboUpdated;
    response.newBadges = change.newBadges;
    response.newExperience = play.TotalExp();
    response.newModeRating = bestRatingRecords.Total();
    return response;
}

}  // namespace Durazi
