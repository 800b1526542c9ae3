// What it costs to keep a player's progress.
#include "engine/base/log.h"
#include "engine/program/content.h"
#include "game/core/singleton_spawner.h"
#include "game/devtools/rehearsal.h"
#include "game/gameplay/game_life_cycle.h"
#include "game/playerdata/player_data_manager.h"
#include "tools/measure/figure.h"

using namespace engine;
using namespace Durazi;
using namespace std::chrono_literals;

namespace {

// The player's file after 500 songs with all their charts.
void WriteManyBests() {
    SongRecordData songs;
    PlayRecord play;
    play.gameStats.accuracy = 95.5f;
    play.gameStats.grade = GameStatsGrade::S;
    for (int i = 0; i < 500 * 6; ++i) {
        play.gameModeType = GameModeType(i % 2);
        play.difficulty = BeatmapDifficulty(i / 2 % 3);
        songs.UpdateOrCreateAllTimeBest("song-" + std::to_string(i / 6), play);
    }
    SaveFile("player_data.json").Save(SongRecordData::titleDataKey, ToJson(songs));
}

const Figure endOfPlay("keeping a finished play, with 500 songs played before", 20ms, [](auto& state) {
    const auto folder = DataFolder();
    SetDataFolder(std::filesystem::temp_directory_path() / ("calyra-progress-" + std::to_string(getpid())));
    WriteManyBests();
    {
        const LogCapture log;
        FrameLoop loop;
        Library library(AssetFolder());
        AddContent(library);
        World world(loop);
        GameplayConfig config;
        config.musicInfo = SilentSong(*library.Load<MusicInfo>("songs/lanterns-up/info"), 5);
        config.gameModeInfo = library.Load<GameModeInfo>("config/slash_mode");
        Rehearsal play(loop, world, config);
        PlayerDataManager::Instance()->debugSettings.autoHitNotes = true;
        const auto info = play.RunToEnd(0.02);
        auto& lifeCycle = *world.Root().GetInTree<GameLifeCycleController>().at(0);
        for (auto _ : state) lifeCycle.GameEnded.Raise(info);
        SingletonSpawner::KillAllSingletons();
    }
    std::filesystem::remove_all(DataFolder());
    SetDataFolder(folder);
});

}  // namespace
