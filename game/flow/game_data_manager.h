// Turns a finished play into saved progress: with the account, and for a chapter on this device as well.
#pragma once
#include "game/gameplay/end_game_info.h"
#include "game/playerdata/backend/backend_controller.h"

namespace Durazi {

class GameDataManager final : public engine::Component {
public:
    enum class GameDataSavingStatus { Succeed, Timeout, Failed };
    static constexpr float uploadTimeLimit = 20;  // seconds of the frames' time

    using Play = std::shared_ptr<const EndGameInfo>;
    engine::Task<GameDataSavingStatus> SaveData(Play play);
    void SaveDataForChapterPlay(const EndGameInfo& play);
    engine::Task<GameDataSavingStatus> Upload(Play play, float timeoutLimitSecond);  // negative: none

private:
    engine::Task<UploadPlayRecordResponse> UploadUntilHeard(UploadPlayRecordRequest request,
                                                            BackendController::ErrorCallback onError);
    void OnSaveSucceed(const EndGameInfo& play, const PlayRecord& playRecord, const UploadPlayRecordResponse& response);
};

}  // namespace Durazi
