// What developers see must not cost them the frames that they look at.
#include "engine/base/log.h"
#include "engine/graphics/draw.h"
#include "engine/program/content.h"
#include "game/devtools/diagnostics/runtime_status_bar.h"
#include "tools/measure/figure.h"

using namespace engine;
using namespace std::chrono_literals;

const static Figure statusBar("a frame of the shown status bar", 100us, [](auto& state) {
    LogCapture log;
    FrameLoop loop;
    Library library{AssetFolder()};
    World world{loop};
    AddContent(library);
    auto& bar = Instantiate(*library.Load<RuntimeStatus::RuntimeStatusBar>("devtools/status_bar"), world.Root());
    loop.Run(1. / 60);
    bar.SetRunning(true);
    DrawList list;
    for (auto _ : state) {
        bar.AddMetricSample("Pose", 12, "ms", true, true, true);
        loop.Run(1. / 60);
        ListWorld(world, {1280, 720}, list);
    }
});
