// What it costs to see somebody dance.
#include <cstdlib>

#include "engine/base/log.h"
#include "engine/graphics/draw.h"
#include "engine/program/content.h"
#include "game/character/avatar_super_manager.h"
#include "game/character/game_character.h"
#include "game/core/singleton_spawner.h"
#include "game/devtools/dancer.h"
#include "game/devtools/rehearsal.h"
#include "game/playerdata/play_settings.h"
#include "game/playerdata/player_data_manager.h"
#include "tools/measure/figure.h"

using namespace engine;
using namespace Durazi;
using namespace std::chrono_literals;

namespace {

const Figure character("a character that follows a pose, with all its corners", 300us, [](auto& state) {
    const LogCapture log;
    FrameLoop loop;
    Library library(AssetFolder());
    AddContent(library);
    World world(loop);
    world.Root().Add<PlayerDataManager>();
    world.Root().Add<AddressableAssetManager>();
    auto& poses = world.Root().AddChild("poses").Add<Lumora::BodyPoseDetectionManager>();
    Node& picture = world.Root().AddChild("picture");
    picture.size = {17.78f, 10};
    auto& avatar = *Instantiate(*library.Load<Node>("characters/generic"), world.Root()).Get<AvatarSuperManager>();
    avatar.InitializeForGameplay(GameModeType::Slash, 0, {});
    avatar.characterCoreController->SetDetectionInfo(0, poses, picture);
    avatar.characterCoreController->SetVisible(true);

    auto note = std::make_shared<NoteItem>();
    note->noteType = NoteItemType::Crazy;  // both hands shake all the time
    note->endTimestamp = 1000;
    Dancer dancer;
    dancer.Learn({note});
    DrawList list;
    const auto frame = [&] {
        auto detection = std::make_shared<Lumora::BodyPoseDetection>();
        detection->frameSize = {1280, 720};
        detection->playerPoseByPlayerIndex = {Lumora::PlayerPose{dancer.PoseAt(loop.Time(), {640, 250}, 15), 0, 0}};
        poses.captureBodyPoseDetectionWithPostProcessing.Raise(detection);
        loop.Run(1. / 60);
        ListWorld(world, {1280, 720}, list);
    };
    frame();
    for (auto _ : state) frame();
});

// In the middle of a song, with its world, notes and dancer.
void DrawPlay(benchmark::State& state, const char* mode, const char* chart) {
    setenv("LP_NUM_THREADS", "0", 1);  // it draws in this thread, so that all its work is counted
    const LogCapture log;
    {
        FrameLoop loop;
        Library library(AssetFolder());
        AddContent(library);
        World world(loop);
        GameplayConfig config;
        config.musicInfo = SilentSong(*library.Load<MusicInfo>("songs/lanterns-up/info"), 60);
        config.beatmapInfoId = config.beatmapInfoIdP2 = chart;
        config.gameModeInfo = library.Load<GameModeInfo>(mode);
        Rehearsal play(loop, world, config);
        world.Root().GetInTree<DancingPlayers>().at(0)->dances = true;
        Quality() = {.effects = false, .samples = 0};
        for (int i = 0; i < 20 * 60; ++i) play.Run(1. / 60);
        DrawInMemory(world);  // makes shaders and letters
        for (auto _ : state) {
            play.Run(1. / 60);
            DrawInMemory(world);
        }
    }
    SingletonSpawner::KillAllSingletons();
}
const Figure lanes("a frame of the lane mode at 1280 by 720 on one processor, without effects", 45ms,
                   [](auto& state) { DrawPlay(state, "config/slash_mode", "slash-hard"); });
const Figure places("a frame of the hand-target mode, likewise", 45ms,
                    [](auto& state) { DrawPlay(state, "config/catch_mode", "catch-hard"); });

}  // namespace
