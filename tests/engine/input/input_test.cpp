#include "engine/input/input.h"

#include <gtest/gtest.h>

#include "engine/async/frame_loop.h"

using namespace engine;

TEST(Input, TellsWhatHappenedInEachFrame) {
    FrameLoop loop;
    Input& input = Inputs();
    auto state = [&](Key key) {
        loop.Run(0.01);
        return std::string(input.WentDown(key) ? "down " : "") + (input.IsHeld(key) ? "held " : "") +
               (input.WentUp(key) ? "up" : "");
    };
    input.Press(Key::Up);
    EXPECT_FALSE(input.IsHeld(Key::Up));  // not before the next frame
    EXPECT_EQ(state(Key::Up), "down held ");
    input.Press(Key::Up);  // the system's repeat
    EXPECT_EQ(state(Key::Up), "held ");
    input.Release(Key::Up);
    EXPECT_EQ(state(Key::Up), "up");
    EXPECT_EQ(state(Key::Up), "");

    input.Press(Key::Joystick);  // shorter than a frame
    input.Release(Key::Joystick);
    EXPECT_EQ(state(Key::Joystick), "down up");

    input.Press(Key::LeftShift);
    EXPECT_EQ(state(Key::LeftShift), "down held ");
    input.ReleaseAll();
    EXPECT_EQ(state(Key::LeftShift), "up");

    input.Type("日");
    input.Type("a");
    input.TurnWheel({0, 2});
    input.MovePointer({30, 40});
    loop.Run(0.01);
    EXPECT_EQ(input.Typed(), "日a");
    EXPECT_EQ(input.Scroll(), vec2(0, 2));
    loop.Run(0.01);
    EXPECT_EQ(input.Typed(), "");
    EXPECT_EQ(input.Scroll(), vec2(0));
    EXPECT_EQ(input.Pointer(), vec2(30, 40));
}
