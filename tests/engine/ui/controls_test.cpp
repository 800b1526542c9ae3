#include "engine/base/format.h"
#include "engine/ui/button.h"
#include "engine/ui/slider.h"
#include "engine/ui/toggle.h"
#include "tests/engine/ui/page.h"

using namespace engine;

struct ControlsTest : PageTest {};

TEST_F(ControlsTest, SlidersFollowThePointer) {
    Node& bar = AddBox(canvas, {100, 10});
    bar.Add<Shape>();
    auto& slider = bar.Add<Slider>();
    slider.fill = AddBox(bar, {0, 0});
    slider.highest = 2;
    slider.step = .5f;
    std::string heard;
    slider.changed.Add(world, [&](float value) { heard += Format("{0} ", value); });
    slider.dragBegan.Add(world, [&] { heard += "( "; });
    slider.dragEnded.Add(world, [&] { heard += ") "; });
    loop.Run(.01);
    Click(PixelOf(bar, {-23, 0}));
    Drag(PixelOf(bar, {-23, 0}), {100, 0}, .1);
    slider.SetQuietly(1.2f);
    slider.Set(1.1f);
    EXPECT_EQ(heard, "0.5 ( 1 1.5 2 ) ");
    Draw();
    EXPECT_EQ(slider.fill->anchorMax.x, .5f);
    slider.interactable = false;
    Drag(PixelOf(bar), {50, 0}, .1);
    EXPECT_EQ(slider.value, 1);
}

TEST_F(ControlsTest, OneToggleOfAGroupIsOn) {
    Node group("group");
    group.Add<ToggleGroup>();
    for (int i = 0; i < 3; ++i) {
        Node& node = AddBox(group, {40, 20}, "toggle");
        node.position.x = float(i) * 50;
        node.Add<Shape>();
        node.Add<Button>();
        node.Add<Toggle>().selected = AddBox(node, {10, 10});
    }
    Node& copy = Instantiate(group, canvas);
    const auto toggles = copy.GetInTree<Toggle>();
    int changes = 0;
    for (Toggle* toggle : toggles) toggle->changed.Add(world, [&] { ++changes; });
    loop.Run(.01);
    auto state = [&] {
        std::string on;
        for (Toggle* toggle : toggles) on += toggle->on && toggle->selected->IsActive() ? 'x' : '-';
        return on;
    };
    for (auto [clicked, wanted] : {std::pair(1, "-x-"), {2, "--x"}, {2, "--x"}}) {
        Click(PixelOf(toggles[size_t(clicked)]->GetNode()));
        EXPECT_EQ(state(), wanted);
    }
    EXPECT_EQ(changes, 3);
    EXPECT_EQ(copy.Get<ToggleGroup>()->FirstActive(), toggles[2]);
    toggles[2]->Set(false);  // code may
    EXPECT_EQ(copy.Get<ToggleGroup>()->FirstActive(), nullptr);
}
