#include "engine/async/catch_up.h"

#include "engine/async/frame_loop.h"

namespace engine {

static double behind = 0;

double SecondsBehind() {
    return behind;
}

void CatchUp(double secondsPassed) {
    constexpr double longestStep = 1. / 30;  // cameras tell nothing new in between
    const double seconds = std::min(secondsPassed, FrameLoop::longestFrame);
    const int steps = std::max(1, int(std::ceil(seconds / longestStep)));
    for (int left = steps - 1; left >= 0; --left) {
        behind = seconds / steps * left;
        Frames().Run(seconds / steps);
    }
}

}  // namespace engine
