// What the worlds behind the notes cost.
#include "engine/graphics/draw.h"
#include "engine/program/content.h"
#include "game/stage/audio_visualizer.h"
#include "tools/measure/figure.h"

using namespace engine;
using namespace Durazi;
using namespace std::chrono_literals;

static const Figure spectrum("a spectrum of 360 lines, undrawn", 300us, [](auto& state) {
    FrameLoop loop;
    Library library(AssetFolder());
    World world(loop);
    auto& source = world.Root().AddChild("source").Add<AudioVisualizerSource>();
    Node& node = world.Root().AddChild("lines");
    node.SetActive(false);
    auto& lines = node.Add<AudioVisualizerLineGroupCylinder>();
    lines.lineTemplate = library.Load<AudioVisualizerLine>("worlds/pieces/spectrum_line");
    node.SetActive(true);
    lines.SetAudioVisualizerSource(source);
    DrawList list;
    for (auto _ : state) {
        for (size_t i = 0; i < source.samples.size(); ++i)
            source.samples[i] = std::abs(std::sin(float(loop.Time()) * 5 + float(i)));
        loop.Run(1. / 60);
        ListWorld(world, {1280, 720}, list);
    }
});
