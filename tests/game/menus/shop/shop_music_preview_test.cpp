#include "game/menus/shop/shop_music_preview.h"

#include "tests/game/menus/preview_clips.h"

using namespace Durazi;

namespace {

struct ShopPreviews : PreviewClips {
    ShopPreviews() {
        tile.musicStarted.Add(tile, [this](int index) { started += std::to_string(index) + " "; });
        tile.SetOverlapFactor(1);
    }
    void Sell(const std::vector<std::string>& clips) {
        ShopTileCyclingMusicPreviewer::MusicInfos songs;
        for (auto& clip : clips) {
            auto song = std::make_shared<MusicInfo>();
            song->musicShortAudioClipAddress.name = clip;
            songs.push_back(song);
        }
        tile.Initialize(songs);
    }
    ShopPreviewMusicCacheController cache;
    ShopTileCyclingMusicPreviewer& tile = world.Root().AddChild("tile").Add<ShopTileCyclingMusicPreviewer>();
    std::string started;
};

}  // namespace

TEST_F(ShopPreviews, PlayOneSongAfterTheOther) {
    Sell({"B", "C"});
    tile.Bind(source, cache);
    WaitFor("B");
    for (auto [seconds, volume] : {std::pair(.5, .25f), {1., .5f}, {8., .25f}}) {
        Run(seconds);
        EXPECT_NEAR(source.volume, volume, .04f) << source.Position();
    }
    Run(.4);
    EXPECT_EQ(source.clip->name, "B");
    Run(.3);
    WaitFor("C");
    EXPECT_EQ(started, "0 1 ");

    tile.SetMusicIndex(0);  // the player picks one, and changes their mind
    tile.SetMusicIndex(1);
    WaitFor("C");
    EXPECT_LT(source.Position(), .2);
}

TEST_F(ShopPreviews, GoOnWhereTheyWereLeft) {
    Sell({"B", "C"});
    tile.Bind(source, cache);
    WaitFor("B");
    while (source.Position() < 4.2) frames.Run(.01);
    tile.Unbind();
    EXPECT_FALSE(source.IsPlaying());
    Run(1);
    tile.Bind(source, cache);
    WaitFor("B");
    EXPECT_NEAR(source.Position(), 4.2, .05);
    EXPECT_FLOAT_EQ(source.volume, .5f);  // at once
    EXPECT_EQ(started, "0 -1 0 ");
    for (auto [overlap, volume] : {std::pair(10.f, 0.f), {25.f, .375f}, {40.f, .5f}}) {
        tile.SetOverlap(overlap);
        frames.Run(.01);
        EXPECT_FLOAT_EQ(source.volume, volume);
    }
}

TEST_F(ShopPreviews, StaySilentWithoutSongsOrWithADamagedOne) {
    Sell({});
    tile.Bind(source, cache);
    Run(.1);
    Sell({"A"});
    tile.Bind(source, cache);
    Run(1);
    EXPECT_EQ(started, "");
    tile.Unbind();
}
