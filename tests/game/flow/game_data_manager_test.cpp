// What stays of a play when it has ended.
#include "game/flow/game_data_manager.h"

#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/program/content.h"
#include "game/content/beatmap/parsed_beatmap.h"
#include "game/core/singleton_spawner.h"
#include "game/devtools/rehearsal.h"
#include "game/playerdata/player_data_manager.h"
#include "game/shell/scene_transition_data_passer.h"

using namespace Durazi;
using Status = GameDataManager::GameDataSavingStatus;

namespace {

// A song of 5 seconds with one note, in the lanes.
GameplayConfig ShortPlay(engine::Library& library) {
    auto beatmap = std::make_shared<ParsedBeatmap>();
    auto& note = beatmap->parsedNoteItems.emplace_back();
    note.noteType = NoteItemType::Arrow;
    note.startTimestamp = 3;
    note.slashConfigParameter = int(NoteHitDirection::Up);
    MusicInfo song;
    song.id = "lanterns-up";
    song.beatmapInfos.push_back(std::make_unique<BeatmapInfo>());
    song.beatmapInfos[0]->baseBeatmap = beatmap;
    song.beatmapInfos[0]->beatmapDifficultyLevel = 2;
    GameplayConfig config;
    config.musicInfo = SilentSong(song, 5);
    config.gameModeInfo = library.Load<GameModeInfo>("config/slash_mode");
    return config;
}

struct EndOfPlay : testing::Test {
    const std::filesystem::path before = engine::DataFolder();
    EndOfPlay() { engine::SetDataFolder(before / "end_of_play"); }
    ~EndOfPlay() override {
        SingletonSpawner::KillAllSingletons();
        std::filesystem::remove_all(engine::DataFolder());
        engine::SetDataFolder(before);
    }
    engine::FrameLoop loop;
    engine::Library library{engine::AssetFolder()};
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

TEST_F(EndOfPlay, IsKeptWithWhatItBrought) {
    engine::AddContent(library);
    auto play = [&] {
        Rehearsal rehearsal(loop, world, ShortPlay(library));
        PlayerDataManager::Instance()->debugSettings.autoHitNotes = true;
        return rehearsal.RunToEnd(0.02);
    };
    const auto first = play();
    auto& player = *PlayerDataManager::Instance();
    const int stars = player.playerStarCount.Get();
    EXPECT_EQ(stars, first->newBadges.Count());
    EXPECT_GT(stars, 0);
    EXPECT_TRUE(first->isNewRecord);
    EXPECT_EQ(SceneTransitionDataPasser::Instance()->PopGameplayResult()->experienceGained,
              player.playerExperience.Get());
    EXPECT_EQ(player.PlayerPreference().appState.slashGameCount, 1);
    EXPECT_FALSE(player.PlayerPreference().tooltips.needTooltipToSuggestSlashMode);
    EXPECT_EQ(player.BackendController().activityTrackerData.Get().lastWeekActivities.size(), 1u);

    const auto second = play();
    EXPECT_EQ(second->newBadges.Count(), 0);
    EXPECT_FALSE(second->isNewRecord);
    EXPECT_EQ(player.playerStarCount.Get(), stars);
}

TEST_F(EndOfPlay, AnUploadIsGivenUpAfterItsTime) {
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

TEST_F(EndOfPlay, AChapterIsClearedWithAllItsGoals) {
    auto& player = world.Root().Add<PlayerDataManager>();
    auto book = std::make_shared<BookInfo>();
    book->bookId = "book";
    book->chapters.emplace_back().id = "chapter";
    auto info = std::make_shared<EndGameInfo>();
    info->gameplayConfig.bookInfo = book;
    info->gameplayConfig.chapterInfo = &book->chapters[0];
    info->goalStateByGoal[GoalType::Grade] = GoalStateType::Failed;
    auto& saver = world.Root().Add<GameDataManager>();
    EXPECT_EQ(saver.SaveData(info).Result(), Status::Succeed);
    EXPECT_EQ(player.bookJourneyData.ClearedChapterCount(), 0);
    info->goalStateByGoal[GoalType::Grade] = GoalStateType::Done;
    saver.SaveData(info).Result();
    player.LoadBookJourneyData();
    EXPECT_EQ(player.bookJourneyData.ClearedChapterCount(), 1);
}
