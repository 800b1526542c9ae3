// A canvas on which one pixel is one unit, and a hand that drags things on it.
#pragma once
#include <gtest/gtest.h>

#include "engine/graphics/draw.h"
#include "engine/input/input.h"
#include "engine/ui/canvas.h"
#include "engine/ui/shape.h"

struct PageTest : testing::Test {
    engine::FrameLoop loop;
    engine::World world{loop};
    engine::Node& canvas = world.Root().AddChild("canvas");

    PageTest() {
        engine::SetScreenSize({812, 375});
        canvas.Add<engine::Canvas>();
    }
    static engine::Node& AddBox(engine::Node& parent, engine::vec2 size, const char* name = "box") {
        engine::Node& node = parent.AddChild(name);
        node.size = size;
        return node;
    }
    void RunFor(double seconds) {
        for (int i = 0; i < int(seconds * 100 + .5); ++i) loop.Run(.01);
    }
    void Draw() {
        engine::DrawList list;
        engine::ListWorld(world, engine::ScreenSize(), list);
    }

    static engine::vec2 PixelOf(const engine::Node& node, engine::vec2 fromPivot = engine::vec2(0)) {
        return engine::vec2(node.LocalToWorld(engine::vec3(fromPivot, 0)));
    }
    void Press(engine::vec2 pixel) {
        engine::Inputs().MovePointer(pixel);
        engine::Inputs().Press(engine::Key::PointerLeft);
        loop.Run(.01);
    }
    void Release() {
        engine::Inputs().Release(engine::Key::PointerLeft);
        loop.Run(.01);
    }
    void Click(engine::vec2 pixel) {
        Press(pixel);
        Release();
    }
    void Drag(engine::vec2 from, engine::vec2 way, double seconds, bool holdsStill = false) {
        Press(from);
        const int steps = int(seconds * 100);
        for (int i = 1; i <= steps; ++i) {
            engine::Inputs().MovePointer(from + way * (float(i) / float(steps)));
            loop.Run(.01);
        }
        if (holdsStill) RunFor(.2);
        Release();
    }
};
