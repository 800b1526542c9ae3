#include "engine/async/frame_loop.h"

#include <gtest/gtest.h>

#include "engine/async/catch_up.h"
#include "engine/async/threads.h"
#include "engine/base/clock.h"

using namespace engine;

TEST(FrameLoop, StagesRunInOrder) {
    FrameLoop loop;
    std::string trace;
    Owner owner;
    loop.On(Stage::Update).Add(owner, [&] { trace += 'u'; });
    loop.On(Stage::FixedStep).Add(owner, [&] { trace += 'p'; });
    loop.On(Stage::LateUpdate).Add(owner, [&] { trace += 'l'; });
    loop.Run(0.02);
    loop.Run(0.04);
    loop.Run(0);
    EXPECT_EQ(trace, "pulppulul");
}

TEST(FrameLoop, CatchesUpAfterASlowPictureWithWhatCameMeanwhile) {
    ManualClock clock;
    FrameLoop loop;
    std::vector<double> delays;  // from when something came until the loop's time at which it was seen
    for (clock.steadySeconds = 0.01; clock.steadySeconds < 0.25; clock.steadySeconds += 0.03)
        PostToMain([&, came = clock.steadySeconds] { delays.push_back(loop.Time() - came); });
    clock.steadySeconds = 0.25;
    CatchUp(0.25);
    EXPECT_EQ(loop.Frame(), 8);
    EXPECT_NEAR(loop.Time(), 0.25, 1e-9);
    ASSERT_EQ(delays.size(), 8);
    for (double delay : delays) {
        EXPECT_GE(delay, 0);
        EXPECT_LE(delay, 0.035);
    }
}
