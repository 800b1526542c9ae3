// Every page, as it opens on its own.
#include "game/devtools/page_stage.h"

#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/input/input.h"
#include "engine/program/content.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll_area.h"
#include "game/core/singleton_spawner.h"
#include "game/shell/view_manager.h"
#include "game/ui/navigation/button_key_responders.h"
#include "tests/game/ui/designed_page.h"

using namespace Durazi;

namespace {

// Presses keys and clicks by chance, as somebody does who tries out what a scene can do.
void TryOut(engine::FrameLoop& frames, int steps) {
    using engine::Key;
    // Enter stands twice among the eight keys, so it comes up about twice as often as any other.
    constexpr Key keys[] = {Key::Up, Key::Down, Key::Left, Key::Right, Key::Enter, Key::Enter, Key::Escape, Key::Space};
    // The seed is fixed and the generator is made anew for every call, so a scene meets the same
    // keys and clicks in each run and a failure can be repeated.
    engine::Random chance(1);
    for (int i = 0; i < steps; ++i) {
        const bool isClick = chance.Unit() < .3;
        // About three steps in ten are clicks; the others draw a key from the list.
        const Key key = isClick ? Key::PointerLeft : keys[chance.Between(0, int(std::size(keys)))];
        // Small things stand in the middle.
        const engine::vec2 place(chance.Unit() - .5, chance.Unit() - .5), reach(i % 2 ? 1 : .1f);
        // The place is taken around the middle of the screen. Odd steps reach over the whole of
        // it, even steps over a tenth: on a screen 1280 wide those clicks fall between 576 and
        // 704.
        if (isClick) engine::Inputs().MovePointer(engine::ScreenSize() * (place * reach + .5f));
        engine::Inputs().Press(key);
        // The key stays down for a frame of its own and is up for another, so that code which asks
        // once in a frame what is held notices both.
        frames.Run(.1);
        engine::Inputs().Release(key);
        frames.Run(.1);
    }
}

// In several parts, so that all cores have something to do.
struct ScenesOnTheirOwn : testing::TestWithParam<int> {
    // Both the remainder in the test and the range of its parameters come from this number. If
    // they differed, some scenes would be left out or a part would have none.
    static constexpr int parts = 8;
};

}  // namespace

// Opens each scene of its part in a world of its own, gives it two seconds, tries it out for 30
// steps and then looks for errors in the log.
TEST_P(ScenesOnTheirOwn, CanBeUsed) {
    // The size of the screen outlives the test, so it is put back at the end for whichever test
    // comes next.
    const engine::vec2 before = engine::ScreenSize();
    engine::Library library(engine::AssetFolder());
    engine::AddContent(library);
    int number = 0;
    for (auto& name : library.SceneNames()) {
        // Counting goes on for skipped scenes too. Part 3 of 8 gets the scenes 3, 11, 19 and so
        // on, and together the parts cover each scene once.
        if (number++ % parts != GetParam()) continue;
        // A new capture for each scene, made before its world, hears what is logged while the
        // scene opens and blames no scene for the errors of another.
        engine::LogCapture log;
        engine::FrameLoop frames;
        engine::World world(frames);
        engine::SetScreenSize({1280, 720});
        OpenScene(library, world, name);
        for (int i = 0; i < 20; ++i) frames.Run(.1);
        TryOut(frames, 30);
        for (auto& line : log.Lines()) EXPECT_NE(line.level, engine::LogLevel::Error) << name << ": " << line.text;
        // Singletons are ended while the world of their scene still exists, and before the next
        // scene opens.
        SingletonSpawner::KillAllSingletons();
    }
    // The library gathers problems in its files over all the scenes that this part has loaded, so
    // they are told once, after the loop.
    for (auto& problem : library.problems)
        ADD_FAILURE() << problem.file << ":" << problem.line << ": " << problem.message;
    engine::SetScreenSize(before);
}
INSTANTIATE_TEST_SUITE_P(Parts, ScenesOnTheirOwn, testing::Range(0, ScenesOnTheirOwn::parts));

TEST(PagesOnTheirOwn, KeepWhatToolsAreTold) {
    engine::Library library(engine::AssetFolder());
    engine::AddContent(library);
    // The first entry spells out its type so that the others can be written as bare braces.
    for (auto& [scene, keeps] : {std::pair("previewer", true),
                                 {"tools/dewarp", true},
                                 {"bodypose/mirror", true},
                                 {"samples/driving", true},  // a variant of the mirror, and one that holds it
                                 {"samples/motion", true},
                                 {"samples/shop", false},
                                 {"menus/home/home", false}})
        EXPECT_EQ(RunsOnOwnData(library, scene), keeps) << scene;
}

// Snapped to half of a screen or on an old projector, a window shows whatever can have the focus. Lists are larger than
// their window, which has to lie inside.
TEST(PagesOnTheirOwn, KeepTheirControlsInTheWindow) {
    const engine::vec2 before = engine::ScreenSize();
    engine::Library library(engine::AssetFolder());
    engine::AddContent(library);
    int count = 0;
    for (auto& name : library.SceneNames()) {
        // Only pages of the menus whose root has a View are measured. Loading is enough to find
        // that out, so the others are not opened.
        if (!name.starts_with("menus/") || !library.Load<engine::Node>(name)->Get<View>()) continue;
        engine::FrameLoop frames;
        engine::World world(frames);
        engine::SetScreenSize({1280, 720});
        OpenScene(library, world, name);
        for (int i = 0; i < 20; ++i) frames.Run(.1);
        // The page stays open while the window changes, so each size also tests the step from the
        // one before. 960x1080 is half of a screen of 1920x1080.
        for (const engine::vec2 size :
             {engine::vec2{1024, 768}, {960, 1080}, {1280, 800}, {1920, 1080}, {2560, 1080}}) {
            engine::SetScreenSize(size);
            for (int i = 0; i < 5; ++i) frames.Run(.1);
            // The canvases are laid out once more after the last frame, so that the areas read
            // below belong to the present size.
            for (auto* canvas : world.Root().GetInTree<engine::Canvas>()) engine::LayOut(canvas->GetNode());
            for (auto* control : world.Root().GetInTree<Halix::KeyboardNavigation::ButtonKeyResponder>()) {
                // A control that is off, cannot take the focus or is closed to the player may lie
                // anywhere.
                if (!control->Activated() || !control->CanTakeFocus() || !engine::IsOpenToPlayer(control->GetNode()))
                    continue;
                engine::Node *shown = &control->GetNode(), *canvas = nullptr;
                // The walk goes up to the root without stopping, so the outermost canvas and the
                // outermost scroll area win. A control in a list is thus judged by the window of
                // the list, because its own place may be scrolled out of sight.
                for (auto* node = shown; node; node = node->Parent()) {
                    if (node->Get<engine::ScrollArea>()) shown = node;
                    if (node->Get<engine::Canvas>()) canvas = node;
                }
                if (!canvas) continue;
                ++count;
                const engine::Rect window = canvas->Area();
                // Corners go through the world into the space of the canvas, so that both
                // rectangles have the same units whatever scales lie between.
                const auto place = [&](engine::vec2 corner) {
                    return engine::vec2(canvas->WorldToLocal(shown->LocalToWorld({corner, 0})));
                };
                const engine::Rect area{place(shown->Area().min), place(shown->Area().max)};
                // A scroll area that lies wholly to the right of the window is excused; a single
                // control there is not.
                const bool waits = area.min.x > window.max.x && shown->Get<engine::ScrollArea>();  // of the other mode
                // Up to 3 units over the edge are allowed. If the window begins at -640, a control
                // that begins at -642 passes and one at -643 fails.
                EXPECT_TRUE(waits || (area.min.x > window.min.x - 3 && area.max.x < window.max.x + 3 &&
                                      area.min.y > window.min.y - 3 && area.max.y < window.max.y + 3))
                    << name << " " << size.x << "x" << size.y << " " << control->GetNode().Parent()->name << "/"
                    << control->GetNode().name << " " << area.min.x << " " << area.min.y;
            }
        }
        SingletonSpawner::KillAllSingletons();
    }
    // Without this the test would also pass if no control were found. One control counts once for
    // each size, so up to five times.
    EXPECT_GT(count, 1000);
    engine::SetScreenSize(before);
}
