#include "engine/async/frame_loop.h"

#include <gtest/gtest.h>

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
