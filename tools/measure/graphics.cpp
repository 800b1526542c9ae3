// Drawing on a machine without a graphics card: the worst that the game meets.
#include <cstdlib>
#include <thread>

#include "engine/graphics/draw.h"
#include "engine/graphics/text_layout.h"
#include "engine/program/content.h"
#include "engine/ui/canvas.h"
#include "game/core/singleton_spawner.h"
#include "game/ui/shapes/border.h"
#include "tools/measure/figure.h"

using namespace engine;
using namespace std::chrono_literals;

namespace {

struct SampleWorld {
    explicit SampleWorld(const char* scene) : library(AssetFolder()) {
        AddContent(library);
        world.Load(library.Load<Node>(scene)).Forget();
        loop.Run(0);
    }
    FrameLoop loop;
    Library library;
    World world{loop};
};

void DrawFrames(benchmark::State& state, const char* scene) {
    setenv("LP_NUM_THREADS", "0", 1);  // it draws in this thread, so that all its work is counted
    SampleWorld sample(scene);
    Quality() = {.effects = false, .samples = 0};
    for (int i = 0; i < 60; ++i) sample.loop.Run(1 / 60.);
    DrawInMemory(sample.world);  // makes shaders and letters
    for (auto _ : state) {
        sample.loop.Run(1 / 60.);
        DrawInMemory(sample.world);
    }
    Durazi::SingletonSpawner::KillAllSingletons();
}
const Figure scene("the sample scene at 1280 by 720 on one processor, without effects", 45ms,
                   [](auto& state) { DrawFrames(state, "samples/look"); });
const Figure skins("a frame of the page with the players' skins, likewise", 60ms,
                   [](auto& state) { DrawFrames(state, "samples/skins"); });

const Figure canvas("making the triangles of an interface with 60 shapes and 400 letters", 1ms, [](auto& state) {
    SampleWorld sample("samples/look/interface");
    DrawList list;
    for (auto _ : state) ListWorld(sample.world, {1280, 720}, list);
    if (list.items.size() > 5) state.SkipWithError("needs more than 5 draws");
});

const Figure borders("200 partly filled borders", 200us, [](auto& state) {
    FrameLoop loop;
    World world(loop);
    Node& canvas = world.Root().AddChild("canvas");
    canvas.Add<Canvas>();
    for (int i = 0; i < 200; ++i) {
        Node& node = canvas.AddChild("border");
        node.size = {50, 30};
        Halix::GDUIKit::Border& border =
            i % 2 ? static_cast<Halix::GDUIKit::Border&>(node.Add<Halix::GDUIKit::RectBorder>())
                  : node.Add<Halix::GDUIKit::DiamondBorder>();
        border.width = 4;
        border.fillType = Halix::GDUIKit::BorderTypes::FillType::Image;
        border.fillMethod = FillMethod(i % 5);
        border.fillAmount = .7f;
    }
    DrawList list;
    for (auto _ : state) ListWorld(world, {1280, 720}, list);
});

const Figure globe("a frame of the globe behind the menus, undrawn", 300us, [](auto& state) {
    SampleWorld sample("globe/globe");
    DrawList list;
    Frame frame;
    for (auto _ : state) {
        sample.loop.Run(1 / 60.);
        ListWorld(sample.world, {1280, 720}, list);
        Compose(list.views, list.items, frame);
    }
});

void Report(benchmark::State& state, double seconds) {
    for (auto _ : state) {
    }
    state.counters["seconds"] = seconds;
}

const Figure screenshot("taking a picture of the screen", 10ms, [](auto& state) {
    SampleWorld sample("samples/shapes");
    TakePicture(sample.world);  // waits until all is drawn
    const double begin = ProcessorSeconds();
    GraphicsDevice().ReadScreen();
    Report(state, ProcessorSeconds() - begin);
});

// Its pictures are decoded on other threads, and drawing them costs nothing at this size.
const Figure film("the longest frame while the splash plays, undrawn", 10ms, [](auto& state) {
    SampleWorld sample("samples/splash");
    double longest = 0;
    for (int i = 0; i < 150; ++i) {
        const double begin = ProcessorSeconds();
        sample.loop.Run(1 / 60.);
        DrawInMemory(sample.world, 64, 36);
        if (i > 0) longest = std::max(longest, ProcessorSeconds() - begin);  // the first one makes shaders
        std::this_thread::sleep_for(16ms);
    }
    Report(state, longest);
});

// Of what it shows, nothing was drawn before.
const Figure songBox("the longest frame while a song box opens, on one processor", 45ms, [](auto& state) {
    setenv("LP_NUM_THREADS", "0", 1);
    SampleWorld sample("samples/rewards/song_box");
    Quality() = {.effects = false, .samples = 0};
    DrawInMemory(sample.world);
    double longest = 0;
    for (double time = 0; time < 12; time += .25) {
        const double begin = ProcessorSeconds();
        sample.loop.Run(.25);
        DrawInMemory(sample.world);
        GraphicsDevice().Finish();
        longest = std::max(longest, ProcessorSeconds() - begin);
    }
    Durazi::SingletonSpawner::KillAllSingletons();
    Report(state, longest);
});

const Figure letter("a Chinese, Japanese or Korean character that was never drawn before", 300us, [](auto& state) {
    FrameLoop loop;
    uint32_t character = 0x4E00;
    for (auto _ : state) {
        if (++character > 0x9F00) character = 0x4E00;
        const char utf8[] = {char(0xE0 | character >> 12), char(0x80 | (character >> 6 & 63)),
                             char(0x80 | (character & 63)), 0};
        Letters().Generation();
        loop.Run(0);
        benchmark::DoNotOptimize(LayOutText(utf8, {}));
    }
});

}  // namespace
