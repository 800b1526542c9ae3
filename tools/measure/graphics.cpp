// Drawing on a machine without a graphics card: the worst that the game meets.
#include <cstdlib>

#include "engine/graphics/draw.h"
#include "engine/graphics/text_layout.h"
#include "engine/program/content.h"
#include "tools/measure/figure.h"

using namespace engine;
using namespace std::chrono_literals;

namespace {

struct SampleWorld {
    explicit SampleWorld(const char* scene) : library(AssetFolder()) {
        world.Load(library.Load<Node>(scene)).Forget();
        loop.Run(0);
    }
    FrameLoop loop;
    Library library;
    World world{loop};
};

const Figure scene("the sample scene at 1280 by 720 on one processor, without effects", 45ms, [](auto& state) {
    setenv("LP_NUM_THREADS", "0", 1);  // it draws in this thread, so that all its work is counted
    SampleWorld sample("samples/look");
    Quality() = {.effects = false, .samples = 0};
    DrawInMemory(sample.world);  // makes shaders and letters
    for (auto _ : state) {
        sample.loop.Run(1 / 60.);
        DrawInMemory(sample.world);
    }
});

const Figure canvas("making the triangles of an interface with 60 shapes and 400 letters", 1ms, [](auto& state) {
    SampleWorld sample("samples/look/interface");
    DrawList list;
    for (auto _ : state) ListWorld(sample.world, {1280, 720}, list);
    if (list.items.size() > 5) state.SkipWithError("needs more than 5 draws");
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
