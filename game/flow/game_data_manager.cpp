#include "game/flow/game_data_manager.h"

#include "engine/base/log.h"
#include "game/hosted/hosted_services.h"
#include "game/platform/steam_manager.h"
#include "game/playerdata/player_data_manager.h"
#include "game/shell/scene_transition_data_passer.h"

template struct engine::Registered<Durazi::GameDataManager>;

namespace Durazi {

using Status = GameDataManager::GameDataSavingStatus;

static std::string TextOf(std::exception_ptr error) {
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& known) {
        return known.what();
    } catch (...) {
        return "unknown";
    }
}

engine::Task<Status> GameDataManager::SaveData(Play play) {
    const bool isChapter = play->gameplayConfig.chapterInfo != nullptr;
    if (isChapter) SaveDataForChapterPlay(*play);
    if (!play->shouldCountGameStats) co_return Status::Succeed;
    auto upload = Upload(std::move(play), uploadTimeLimit);
    if (isChapter) co_return Status::Succeed;  // it is kept here: nobody has to wait until its calories are counted
    co_return co_await upload;
}

void GameDataManager::SaveDataForChapterPlay(const EndGameInfo& play) {
    engine::LogInfo("Saving data for chapter play...");
    const GameplayConfig& config = play.gameplayConfig;
    if (!play.HasPassedAllGoals() || !config.chapterInfo || !config.bookInfo) return;
    auto& player = *PlayerDataManager::Instance();
    auto& book = player.bookJourneyData.GetOrCreateBookProgress(config.bookInfo->bookId);
    if (book.ClearChapter(config.chapterInfo->id)) player.SaveBookJourneyData();
}

// A server may have counted the play though its answer got lost. It counts each play once, so it is told again before
// anybody reads that the play isn't saved.
engine::Task<UploadPlayRecordResponse> GameDataManager::UploadUntilHeard(UploadPlayRecordRequest request,
                                                                         BackendController::ErrorCallback onError) {
    BackendController& account = PlayerDataManager::Instance()->BackendController();
    for (float pause = 1; IsAccountHosted() && pause < 10; pause *= 2) {  // seconds
        try {
            co_return co_await account.UploadPlayRecord(request);
        } catch (const std::exception&) {  // it has been logged
        }
        co_await engine::UnscaledSeconds(pause);
    }
    co_return co_await account.UploadPlayRecord(std::move(request), std::move(onError));
}

engine::Task<Status> GameDataManager::Upload(Play play, float timeoutLimitSecond) {
    engine::LogInfo("Uploading the play...");
    UploadPlayRecordRequest request;
    request.playRecord = play->ToPlayRecord();
    request.isChapter = play->gameplayConfig.chapterInfo;
    request.playId = play->playId;
    const auto reported = std::make_shared<std::exception_ptr>();
    try {
        auto upload = UploadUntilHeard(request, [reported](std::exception_ptr error) { *reported = error; });
        if (timeoutLimitSecond >= 0) {
            const size_t first = co_await engine::FirstOf(upload, engine::Seconds(timeoutLimitSecond));
            if (first == 1) {
                engine::LogWarning("OperationCanceledException when saving data: {0}", "the time is over");
                co_return Status::Timeout;
            }
        }
        const auto response = co_await upload;
        if (*reported) {
            engine::LogWarning("UploadPlayRecord exception when saving data: {0}", TextOf(*reported));
            co_return Status::Failed;
        }
        engine::LogInfo("Saving data successfully");
        if (!request.isChapter) OnSaveSucceed(*play, request.playRecord, response);
        co_return Status::Succeed;
    } catch (const engine::Cancelled& error) {
        engine::LogWarning("OperationCanceledException when saving data: {0}", error.what());
    } catch (const std::exception& error) {
        engine::LogWarning("Exception when saving data: {0}", error.what());
    }
    co_return Status::Failed;
}

void GameDataManager::OnSaveSucceed(const EndGameInfo& play, const PlayRecord& playRecord,
                                    const UploadPlayRecordResponse& response) {
    auto& player = *PlayerDataManager::Instance();
    player.BackendController().playerSongRecordsDataProperty.Get()->SetAllTimeBestRecord(playRecord.musicInfoId,
                                                                                         response.allTimeBestRecord);
    player.UpdateRating(response.newFinalRating);
    player.ApplyBestRatingRecord(playRecord.gameModeType, play.gameRatingChangeInfo.pendingBestRatingRecord);
    player.GrantSteamAchievementIfNeeded().Forget();
    player.UpdateStarsForUI(-play.newBadges.Count());  // until the new ones have flown into the counter
    SceneTransitionDataPasser::Instance()->PushGameplayResult({response.newExperience});
    if (auto& store = SteamManager::Instance()) store->UpdatePlayRecord(play);
}

}  // namespace Durazi
