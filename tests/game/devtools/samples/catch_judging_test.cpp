/*
 * Runs the sample for judging a catch song on a machine made to look as if it had no camera, and
 * checks that the result is mixed. The scene is opened, the test waits in real time for the music,
 * then the song is played in steps of the frame loop. At the end the statistics of the first
 * player must hold perfect, good and missed notes, with more hits than misses.
 */
#include "game/devtools/samples/catch_judging.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/program/browser.h"
#include "engine/program/content.h"
#include "game/core/singleton_spawner.h"
#include "game/gameplay/game_engine_manager.h"
#include "game/gameplay/game_stats.h"
#include "game/gameplay/game_time.h"
#include "game/tracking/camera/camera.h"

using namespace Durazi;

// Without a camera somebody dances who makes mistakes.
TEST(CatchJudging, JudgesASongWithoutSetUp) {
    engine::Library library(engine::AssetFolder());
    engine::AddContent(library);
    engine::FrameLoop loop;
    engine::World world(loop);
    // An empty set of sources takes the place of the real devices, so the result does not depend
    // on what is plugged in.
    Lumora::DeviceQuery::UseSources([] { return Lumora::DeviceQuery::Sources(); });
    engine::ShowScene(library, world, "samples/catch_judging");
    loop.Run(0);
    const auto& music = *world.Root().GetInTree<MusicController>().at(0);
    // The clip gets ready in real time, not in the time of the loop, hence the sleep. It waits for
    // about 10 seconds at most.
    for (int i = 0; i < 1000 && !music.IsAudioClipReady(); ++i) {
        loop.Run(0.01);
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    // 1200 frames of a thirtieth make 40 seconds of the song.
    for (int frame = 0; frame < 1200; ++frame) loop.Run(1. / 30);

    const auto& engines = *world.Root().GetInTree<GameEngineManager>().at(0);
    const GameStats stats = engines.FirstPlayerGameEngine().gameStatsController->GetGameStats();
    EXPECT_GT(stats.perfect, 10);
    EXPECT_GT(stats.good, 0);
    EXPECT_GT(stats.miss, 0);
    EXPECT_GT(stats.hit, stats.miss);

    // The page goes first and has a frame to do so, while the singletons still exist.
    world.Root().GetInTree<CatchGameJudgementTesting>().at(0)->GetNode().Destroy();
    loop.Run(0);
    SingletonSpawner::KillAllSingletons();
}
