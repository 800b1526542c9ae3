// What it costs to keep a player's progress.
#include "tools/measure/progress.h"

#include "engine/base/log.h"
#include "engine/program/content.h"
#include "game/core/singleton_spawner.h"
#include "game/devtools/rehearsal.h"
#include "game/devtools/temporary_data.h"
#include "game/flow/game_data_manager.h"
#include "game/gameplay/analytics_events.h"
#include "game/gameplay/game_life_cycle.h"
#include "game/platform/analytics_services.h"
#include "game/playerdata/player_data_manager.h"
#include "game/shell/view_manager.h"
#include "tools/measure/figure.h"

using namespace engine;
using namespace Durazi;
using namespace std::chrono_literals;

SongRecordData BestsOf500Songs() {
    SongRecordData songs;
    PlayRecord play;
    play.gameStats.accuracy = 95.5f;
    play.gameStats.grade = GameStatsGrade::S;
    for (int i = 0; i < 500 * 6; ++i) {
        play.gameModeType = GameModeType(i % 2);
        play.difficulty = BeatmapDifficulty(i / 2 % 3);
        songs.UpdateOrCreateAllTimeBest("song-" + std::to_string(i / 6), play);
    }
    return songs;
}

namespace {

// A short song, played to its end by somebody who has played much before.
struct FinishedPlay {
    const TemporaryData data;
    const LogCapture log;
    FrameLoop loop;
    Library library{AssetFolder()};
    World world{loop};
    std::optional<Rehearsal> play;
    std::shared_ptr<EndGameInfo> info;

    FinishedPlay() {
        SaveFile("player_data.json").Save(SongRecordData::titleDataKey, ToJson(BestsOf500Songs()));
        AddContent(library);
        GameplayConfig config;
        config.musicInfo = SilentSong(*library.Load<MusicInfo>("songs/lanterns-up/info"), 5);
        config.gameModeInfo = library.Load<GameModeInfo>("config/slash_mode");
        play.emplace(loop, world, config);
        PlayerDataManager::Instance()->debugSettings.autoHitNotes = true;
        info = play->RunToEnd(0.02);
    }
    ~FinishedPlay() { SingletonSpawner::KillAllSingletons(); }
    template <class T>
    T& Find() {
        return *world.Root().GetInTree<T>().at(0);
    }
};

const Figure saving("keeping a finished play, with 500 songs played before", 20ms, [](auto& state) {
    FinishedPlay play;
    auto& saver = play.Find<GameDataManager>();
    for (auto _ : state) saver.SaveData(play.info).Forget();
});

const Figure report("telling analytics of a finished play", 300us, [](auto& state) {
    FinishedPlay play;
    AnalyticsRecorder::Instance().KeepFile(DataFolder() / "analytics.jsonl");
    for (auto _ : state)
        AnalyticsManagerGamePlay::TrackEndGamePlay(*play.info,
                                                   PlayerDataManager::Instance()->GetUserAnalyticsProfile());
});

const Figure result("from the end of a song to a result that takes keys, without animations", 500ms, [](auto& state) {
    FinishedPlay play;
    auto& views = play.Find<ViewManager>();
    const auto untilShown = [&] {
        do play.loop.Run(1);
        while (views.IsInTransition());
    };
    untilShown();
    for (auto _ : state) {
        state.PauseTiming();
        views.PopView().Forget();
        untilShown();
        state.ResumeTiming();
        play.Find<GameLifeCycleController>().GameEnded.Raise(play.info);
        untilShown();
    }
    if (views.TopViewIdentifier() != ViewIdentifier::GameSummary) state.SkipWithError("shows no result");
});

}  // namespace
