// How the end of a play is saved.
#include "game/flow/game_data_manager.h"

#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "game/core/singleton_spawner.h"
#include "game/playerdata/player_data_manager.h"

using namespace Durazi;
using Status = GameDataManager::GameDataSavingStatus;

namespace {

struct Saving : testing::Test {
    ~Saving() override { SingletonSpawner::KillAllSingletons(); }
    engine::FrameLoop loop;
    engine::World world{loop};
    engine::LogCapture log;
};

struct SlowBackend final : LocalBackendController {
    SlowBackend() : LocalBackendController(nullptr) {}
    engine::Task<UploadPlayRecordResponse> UploadPlayRecordInternal(UploadPlayRecordRequest, ErrorCallback) override {
        co_await engine::Seconds(20.1);
        co_return UploadPlayRecordResponse();
    }
};

}  // namespace

TEST_F(Saving, AnUploadIsGivenUpAfterItsTime) {
    auto& player = world.Root().Add<PlayerDataManager>();
    player.debugSettings.usePlayFabBackend = true;
    player.playFabBackendController = std::make_unique<SlowBackend>();
    auto info = std::make_shared<EndGameInfo>();
    info->gameplayConfig.musicInfo = std::make_shared<MusicInfo>();
    info->gameplayConfig.gameModeInfo = std::make_shared<GameModeInfo>();
    info->shouldCountGameStats = true;
    const auto saving = world.Root().Add<GameDataManager>().SaveData(info);
    while (loop.Time() < 19.9) loop.Run(0.1);
    EXPECT_FALSE(saving.IsDone());
    while (loop.Time() < 20.5) loop.Run(0.1);
    EXPECT_EQ(saving.Result(), Status::Timeout);
}

TEST_F(Saving, AChapterIsClearedWithAllItsGoals) {
    auto& player = world.Root().Add<PlayerDataManager>();
    auto book = std::make_shared<BookInfo>();
    book->bookId = "book";
    book->chapters.emplace_back().id = "chapter";
    auto info = std::make_shared<EndGameInfo>();
    info->gameplayConfig.bookInfo = book;
    info->gameplayConfig.chapterInfo = &book->chapters[0];
    auto& goal = info->goalStateByGoal[GoalType::Grade] = std::make_shared<GradeGoalState>(GameStatsGrade::A);
    goal->SetType(GoalStateType::Failed);
    auto& saver = world.Root().Add<GameDataManager>();
    EXPECT_EQ(saver.SaveData(info).Result(), Status::Succeed);
    EXPECT_EQ(player.bookJourneyData.ClearedChapterCount(), 0);
    goal->SetType(GoalStateType::Done);
    saver.SaveData(info).Result();
    player.LoadBookJourneyData();
    EXPECT_EQ(player.bookJourneyData.ClearedChapterCount(), 1);
}
