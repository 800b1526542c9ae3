#include "game/menus/songs/music_preview_controller.h"

#include "tests/game/menus/preview_clips.h"

using namespace engine;
using Durazi::MusicPreviewController;

namespace {

struct SongPreviews : Durazi::PreviewClips {
    SongPreviews() { player->audioSource = source; }
    void Ask(const char* clip) { player->TrySwitchMusic({clip}).Forget(); }
    Ref<MusicPreviewController> player = world.Root().Add<MusicPreviewController>();
};

}  // namespace

TEST_F(SongPreviews, PlayTheNewestOfManyAgainAndAgain) {
    player->StartRunning();
    Ask("A");  // damaged
    Ask("B");
    Ask("C");
    WaitFor("C");
    for (auto [seconds, volume] :
         {std::pair(1., .375f), {1., .5f}, {10.9, .5f}, {1.1, .125f}, {1., 0.f}, {1., .375f}}) {
        Run(seconds);
        EXPECT_NEAR(source.volume, volume, .04f) << source.Position();
    }
    EXPECT_NEAR(source.Position(), 1, .15);

    Ask("C");  // the same once more: from its beginning
    EXPECT_EQ(source.volume, 0);
    EXPECT_EQ(source.Position(), 0);
}

TEST_F(SongPreviews, StaySilentUntilTheirPageIsShown) {
    Ask("B");
    for (int i = 0; i < 300; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        frames.Run(0);
    }
    EXPECT_FALSE(source.IsPlaying());
    player->StartRunning();
    WaitFor("B");
    Run(2);
    const Task<> end = player->StopRunning(false, .3f);
    Run(.2);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_LT(source.volume, .2f);
    Run(.2);
    EXPECT_TRUE(end.IsDone());
    EXPECT_FALSE(source.IsPlaying());
    Ask("B");  // loaded before
    EXPECT_FALSE(source.IsPlaying());
}
