/*
 * Writes small sound files into a folder of its own and lets the preview controller load and play
 * them through a real sound source. Loading happens on other threads in real time while fades
 * follow the time given to the frame loop, so waiting for a clip and running the clock are kept
 * apart. A request made before StartRunning or after StopRunning loads but stays silent. Between
 * the two, the newest request wins, fades in and out, and repeats.
 */
#include <sndfile.h>

#include <fstream>
#include <thread>

#include "engine/base/storage.h"
#include "engine/sound/sound_source.h"
#include "game/content/asset_cache.h"
#include "game/menus/home/music_preview_controller.h"

using namespace engine;
using Durazi::MusicPreviewController;

namespace {

struct SongPreviews : testing::Test {
    SongPreviews() {
        // Fifteen seconds of stereo silence for each name. What is tested is the source's volume
        // and position, so the sound itself doesn't matter.
        for (auto [name, seconds] : {std::pair("B", 15), {"C", 15}, {"D", 15}}) {
            SF_INFO info{};
            info.samplerate = Clip::rate;
            info.channels = 2;
            info.format = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
            SNDFILE* file = sf_open((folder / name).replace_extension(".wav").c_str(), SFM_WRITE, &info);
            // One value for each channel, hence the 2; sf_writef_float counts frames, so there it
            // is left out.
            const std::vector<float> silence(size_t(Clip::rate) * 2 * size_t(seconds));
            sf_writef_float(file, silence.data(), Clip::rate * seconds);
            sf_close(file);
        }
        // Has the name of a sound but can't be decoded, which makes its request fail.
        std::ofstream(folder / "A.wav") << "nothing of the kind";
        // The library is opened only now, when the files are in the folder; that is why it is
        // optional.
        library.emplace(folder);
        AddSoundLoader(*library);
        world.Root().Add<Durazi::AddressableAssetManager>();
        player = world.Root().Add<MusicPreviewController>();
        player->audioSource = source;
    }
    ~SongPreviews() override { std::filesystem::remove_all(folder); }

    void Ask(const char* clip) { player->TrySwitchMusic({clip}).Forget(); }
    void WaitFor(const std::string& clip) {  // the pool takes real time
        // Gives up after 2000 tries of at least a millisecond. The frames have length 0: finished
        // loads are taken in, but no time passes for the fade.
        for (int i = 0; i < 2000 && !(source.clip && source.clip->name == clip); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            frames.Run(0);
        }
        ASSERT_TRUE(source.clip && source.clip->name == clip) << clip;
    }
    void Run(double seconds) {
        for (double time = 0; !FrameLoop::Reached(time, seconds); time += .05) frames.Run(.05);
    }

    // The first member, as the constructor writes into it before anything else. The path is made
    // and returned by the same call.
    std::filesystem::path folder = [] {
        const auto made = DataFolder() / "previews";
        std::filesystem::create_directories(made);
        return made;
    }();
    LogCapture log;
    FrameLoop frames;
    std::optional<Library> library;
    World world{frames};
    SoundSource& source = world.Root().AddChild("source").Add<SoundSource>();
    Ref<MusicPreviewController> player;
};

}  // namespace

TEST_F(SongPreviews, PlayTheNewestOfManyAgainAndAgain) {
    player->StartRunning();
    // Three requests before any has loaded. Neither the damaged one nor the overtaken B may keep C
    // from playing.
    Ask("A");  // damaged
    Ask("B");
    Ask("C");
    WaitFor("C");
    // Each pair is a time to run and the volume after it. Added up, that is .375 at 1 second, .5
    // at 2 and at 12.9, .125 at 14, 0 at 15 where the clip ends, and .375 at 16, one second into
    // the next round.
    for (auto [seconds, volume] :
         {std::pair(1., .375f), {1., .5f}, {10.9, .5f}, {1.1, .125f}, {1., 0.f}, {1., .375f}}) {
        Run(seconds);
        EXPECT_NEAR(source.volume, volume, .04f) << source.Position();
    }
    EXPECT_NEAR(source.Position(), 1, .15);

    // The clip is there already, so the restart shows without a single frame.
    Ask("C");  // the same once more: from its beginning
    EXPECT_EQ(source.volume, 0);
    EXPECT_EQ(source.Position(), 0);
}

TEST_F(SongPreviews, StaySilentUntilTheirPageIsShown) {
    Ask("B");
    // At least 0.3 seconds of real time for the clip to load; it must not start to play by itself.
    for (int i = 0; i < 300; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        frames.Run(0);
    }
    EXPECT_FALSE(source.IsPlaying());
    player->StartRunning();
    WaitFor("B");
    Run(2);
    // The fade lasts .3 seconds. After .2 the source still plays below .2, as an even fall from .5
    // would be at about .17; after .4 the task is done and the source has stopped.
    const Task<> end = player->StopRunning(false, .3f);
    Run(.2);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_LT(source.volume, .2f);
    Run(.2);
    EXPECT_TRUE(end.IsDone());
    EXPECT_FALSE(source.IsPlaying());
    // A clip that needs no loading could start at once, so this is the request most likely to
    // break the silence.
    Ask("B");  // loaded before
    EXPECT_FALSE(source.IsPlaying());
}
