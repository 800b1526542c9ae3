// Whole plays of the game's own songs, as fast as the machine can.
#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/program/content.h"
#include "engine/sound/clip.h"
#include "game/content/beatmap/parsed_beatmap.h"
#include "game/core/singleton_spawner.h"
#include "game/devtools/rehearsal.h"
#include "game/gameplay/game_engine_manager.h"
#include "game/gameplay/game_time.h"
#include "game/playerdata/player_data_manager.h"
#include "game/setup/game_setup_controller.h"
#include "tools/songs/charts.h"

using namespace Durazi;

namespace {

// A song with the charts of its score, and silence in place of its music.
engine::Asset<MusicInfo> SongOf(const std::filesystem::path& folder) {
    const songs::Song score = songs::ReadSong(folder / "score.txt", folder.parent_path() / "band.txt");
    MusicInfo song;
    song.id = folder.filename();
    for (auto& dance : songs::Dances(score)) {
        auto chart = std::make_unique<BeatmapInfo>();
        chart->id = songs::ChartName(score, dance);
        chart->gameModeType = dance.mode == songs::Mode::Slash ? GameModeType::Slash : GameModeType::Catch;
        chart->baseBeatmap = std::make_shared<ParsedBeatmap>(
            ParsedBeatmap::Parser(chart->gameModeType).Parse(songs::WriteChart(score, dance)));
        song.beatmapInfos.push_back(std::move(chart));
    }
    return SilentSong(song, score.Length());
}

struct Plays : testing::Test {
    engine::Library library{engine::AssetFolder()};
    engine::Asset<GameModeInfo> modes[2];

    Plays() {
        engine::AddContent(library);
        modes[int(GameModeType::Slash)] = library.Load<GameModeInfo>("config/slash_mode");
        modes[int(GameModeType::Catch)] = library.Load<GameModeInfo>("config/catch_mode");
    }
    GameplayConfig ConfigOf(const engine::Asset<MusicInfo>& song, const BeatmapInfo& chart, int players = 1) {
        GameplayConfig config;
        config.musicInfo = song;
        config.beatmapInfoId = config.beatmapInfoIdP2 = chart.id;
        config.gameModeInfo = modes[int(chart.gameModeType)];
        config.numOfPlayers = players;
        return config;
    }
};

// One play in a world of its own.
struct Play {
    engine::FrameLoop loop;
    engine::World world{loop};
    Rehearsal rehearsal;
    explicit Play(GameplayConfig config) : rehearsal(loop, world, std::move(config)) {
        auto& player = *PlayerDataManager::Instance();
        player.debugSettings.autoHitNotes = true;
    }
    ~Play() { SingletonSpawner::KillAllSingletons(); }
};

}  // namespace

TEST_F(Plays, EveryChartEndsWithAllOfItsNotes) {
    engine::Random random(7);
    for (auto& entry : std::filesystem::directory_iterator(engine::AssetFolder() / "songs")) {
        if (!exists(entry.path() / "score.txt")) continue;
        const auto song = SongOf(entry.path());
        const double seconds = static_cast<const LocalMusicInfo&>(*song).localAudioClip->Length();
        for (auto& chart : song->beatmapInfos)
            for (int players : {1, 2}) {
                Play play(ConfigOf(song, *chart, players));
                auto& preference = PlayerDataManager::Instance()->PlayerPreference();
                preference.slashNoteSpeed = preference.catchNoteSpeed = players == 1 ? 0.5f : 1;
                if (players == 1)  // and pauses at any moment, also near the end
                    for (int i = 0; i < 3; ++i)
                        play.rehearsal.script.push_back(
                            {.time = random.Between(0., seconds), .what = "pause", .values = {1}});
                std::ranges::sort(play.rehearsal.script, {}, &RehearsalStep::time);
                const auto result = play.rehearsal.RunToEnd(1. / 30, 300);
                const std::string name = song->id + " " + chart->id + " " + std::to_string(players);
                ASSERT_TRUE(result) << name << " never ends";
                EXPECT_EQ(result->endGameReason, EndGameReason::WholeSongFinish) << name;
                EXPECT_EQ(result->stats.accuracy, 100) << name;
                int verdicts = 0;
                for (auto& kind : result->stats.perfectCount) verdicts += kind.count;
                EXPECT_EQ(verdicts, result->stats.totalNotes) << name;
                EXPECT_EQ(result->player2Stats.has_value(), players == 2);
                for (int i = 0; i < 60; ++i) play.rehearsal.Run(1. / 30);
                EXPECT_EQ(play.rehearsal.Ends(), 1) << name;
            }
    }
}
