// The sample scene plays as its first line says.
#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/input/input.h"
#include "engine/program/browser.h"
#include "engine/program/content.h"
#include "engine/ui/canvas.h"

using namespace engine;

// Two clicks show that the hint is switched on by the first and off by the second, and that the
// button leaves its place and returns to it both times.
TEST(BuildingBlocks, TheButtonClicksShakesAndShowsTheHint) {
    LogCapture log;
    FrameLoop loop;
    {
        World world(loop);
        Library library(AssetFolder());
        AddContent(library);
        SetScreenSize({1624, 750});
        ShowScene(library, world, "samples/building_blocks");
        auto run = [&](double seconds) {
            // The end is reckoned from the present time of the loop, so calls follow one another
            // without a gap.
            for (double end = loop.Time() + seconds; !FrameLoop::Reached(loop.Time(), end);) loop.Run(1. / 60);
        };
        run(0.1);
        auto find = [&](const char* name) {
            Node* found = nullptr;
            // The search calls itself, which needs a std::function with a name. It visits the
            // whole tree, and the last node with the name wins.
            std::function<void(Node&)> search = [&](Node& node) {
                if (node.name == name) found = &node;
                for (auto& child : node.Children()) search(*child);
            };
            search(world.Root());
            return found;
        };
        Node &button = *find("button"), &hint = *find("hint");
        const vec3 place = button.position;
        // Shortly after a click the button is away from its place, and half a second later exactly
        // back. The hint is still there at the first look even after the second click, which hides
        // it a little later.
        auto click = [&] {
            // The fourth column of the matrix holds the position in the world.
            Inputs().MovePointer(vec2(button.ToWorld()[3]));
            Inputs().Press(Key::PointerLeft);
            Inputs().Release(Key::PointerLeft);
            run(0.05);
            EXPECT_NE(button.position, place);
            EXPECT_TRUE(hint.IsActive());
            run(0.5);
            EXPECT_EQ(button.position, place);
        };
        click();
        EXPECT_TRUE(hint.IsActive());
        click();
        EXPECT_FALSE(hint.IsActive());
    }
    // The world and the library have ended with the block above, before the program does.
    EndProgram();
}
