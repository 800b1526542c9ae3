// What a play costs without drawing. Times are the processor's: other programs don't count.
#include "engine/base/log.h"
#include "engine/input/input.h"
#include "engine/program/content.h"
#include "engine/sound/clip.h"
#include "game/core/singleton_spawner.h"
#include "game/devtools/rehearsal.h"
#include "game/gameplay/game_time.h"
#include "game/playerdata/player_data_manager.h"
#include "tools/measure/figure.h"

using namespace engine;
using namespace Durazi;
using namespace std::chrono_literals;

namespace {

// The chart with the most notes, for two players.
GameplayConfig DensestPlay(Library& library) {
    GameplayConfig config;
    const BeatmapInfo* densest = nullptr;
    for (auto& song : library.LoadAll<MusicInfo>())
        for (auto& chart : song->beatmapInfos)
            if (!densest || chart->GetMaxCombo() > densest->GetMaxCombo()) {
                densest = chart.get();
                config.musicInfo = song;
            }
    if (!densest) throw std::runtime_error("there are no songs");
    config.beatmapInfoId = config.beatmapInfoIdP2 = densest->id;
    config.gameModeInfo = library.Load<GameModeInfo>(
        densest->gameModeType == GameModeType::Catch ? "config/catch_mode" : "config/slash_mode");
    config.numOfPlayers = 2;
    const double seconds = library.Load<Clip>(config.musicInfo->musicAudioClipAddress.name)->Length();
    config.musicInfo = SilentSong(*config.musicInfo, seconds);
    return config;
}

// What each frame of that play takes when they hit everything.
const std::vector<double>& FrameTimes() {
    static std::vector<double> times;
    if (!times.empty()) return times;
    const LogCapture log;
    FrameLoop loop;
    Library library(AssetFolder());
    AddContent(library);
    for (int round = 0; round < 3; ++round) {  // the frames are always the same, so the shortest time is theirs
        World world(loop);
        Rehearsal play(loop, world, DensestPlay(library));
        PlayerDataManager::Instance()->debugSettings.autoHitNotes = true;
        while (play.Time().CurrentMusicHeardPlaybackTime() <= 0) play.Run(1. / 60);  // loads it
        for (size_t frame = 0;; ++frame) {
            const double start = ProcessorSeconds();
            play.Run(1. / 60);
            const double time = ProcessorSeconds() - start;
            if (Inputs().IsCursorVisible()) break;  // the song is over
            if (frame == times.size()) times.push_back(time);
            times[frame] = std::min(times[frame], time);
        }
        SingletonSpawner::KillAllSingletons();
    }
    return times;
}

void Report(benchmark::State& state, double seconds) {
    for (auto _ : state) {
    }
    state.counters["seconds"] = seconds;
}

const Figure average("a frame of a play for two, undrawn, on average", 80us, [](auto& state) {
    double sum = 0;
    for (double time : FrameTimes()) sum += time;
    Report(state, sum / double(FrameTimes().size()));
});
const Figure longest("the longest frame of that play", 500us,
                     [](auto& state) { Report(state, std::ranges::max(FrameTimes())); });

}  // namespace
