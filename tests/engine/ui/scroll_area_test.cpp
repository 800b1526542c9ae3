#include "engine/ui/scroll_area.h"

#include "engine/ui/button.h"
#include "engine/ui/slider.h"
#include "tests/engine/ui/page.h"

using namespace engine;

struct ScrollAreaTest : PageTest {
    ScrollArea* area = nullptr;
    Node *page = nullptr, *button = nullptr;
    int clicks = 0;

    ScrollAreaTest() {
        Node window("window");
        window.size = {100, 100};
        window.Add<Shape>();
        window.Add<RectMask>();
        window.Add<ScrollArea>().content = window.AddChild("content");
        area = Instantiate(window, canvas).Get<ScrollArea>();
        area->content->Add<VerticalGroup>();
        page = &AddBox(*area->content, {100, 500});
        button = &AddBox(*page, {80, 20});
        button->anchorMin = button->anchorMax = {.5f, 1};
        button->position.y = -40;
        button->Add<Shape>();
        button->Add<Button>().clicked.Add(world, [this] { ++clicks; });
        Draw();
        loop.Run(.01);
    }
    float Offset() const { return area->Offset().y; }
};

TEST_F(ScrollAreaTest, FollowsTheHandAndRunsOn) {
    const vec2 place = PixelOf(*button);
    Drag(place, {40, 50}, .2, true);
    EXPECT_NEAR(Offset(), 50, .1) << "held before it was let go, and only downwards";
    EXPECT_EQ(clicks, 0) << "whoever moves a list by its button doesn't want that button";
    Drag(place, {0, 50}, .1);
    EXPECT_NEAR(Offset(), 100, 10);
    RunFor(1);
    const float rest = Offset();
    EXPECT_GT(rest, 180);
    RunFor(.2);
    EXPECT_EQ(Offset(), rest);
    Drag(place, {0, -300}, .1);
    EXPECT_LT(Offset(), 0) << "beyond the end it follows half as far";
    RunFor(1);
    EXPECT_EQ(Offset(), 0);
    Click(PixelOf(*button));
    EXPECT_EQ(clicks, 1);
}

TEST_F(ScrollAreaTest, TurnsWithTheWheelAndGlides) {
    Inputs().MovePointer(PixelOf(area->GetNode()));
    for (int notches : {-1, -1, -20, 20}) {
        const float from = Offset();
        Inputs().TurnWheel({0, notches});
        RunFor(.3);
        EXPECT_NEAR(Offset(), glm::clamp(from - float(notches) * 60, 0.f, 400.f), .01) << notches;
    }
    area->GlideTo({0, 200}, 1, Easing::Linear).Forget();
    loop.timeScale = 0;
    RunFor(.5);
    EXPECT_NEAR(Offset(), 100, 2) << "also while the game's time stands still";
    area->SetPosition({0, 1});
    RunFor(.5);
    EXPECT_EQ(Offset(), 0) << "whoever places it ends the glide";
}

TEST_F(ScrollAreaTest, TheWheelMovesThePageAlsoOverItsRows) {
    Node row("row");
    row.size = {100, 30};
    row.anchorMin = row.anchorMax = {.5f, 1};
    row.position.y = -80;
    row.Add<Shape>();
    auto& pictures = row.Add<ScrollArea>();
    pictures.content = row.AddChild("content");
    pictures.horizontal = true;
    pictures.vertical = false;
    pictures.content->Add<HorizontalGroup>();
    AddBox(*pictures.content, {300, 30});
    const ScrollArea& inner = *Instantiate(row, *page).Get<ScrollArea>();
    Draw();
    for (auto [notches, offset] : {std::pair(vec2(0, -1), vec2(0, 60)), {{1, 0}, {60, 60}}}) {
        Inputs().MovePointer(PixelOf(inner.GetNode()));
        Inputs().TurnWheel(notches);
        RunFor(.3);
        EXPECT_NEAR(inner.Offset().x, offset.x, .01);
        EXPECT_NEAR(Offset(), offset.y, .01);
    }
}

TEST_F(ScrollAreaTest, CountsFromTheLowerLeftEnd) {
    for (auto [position, offset] : {std::pair(1.f, 0.f), {.875f, 50.f}, {0.f, 400.f}}) {
        area->SetPosition({0, position});
        EXPECT_NEAR(Offset(), offset, .01);
        EXPECT_NEAR(area->Position().y, position, 1e-5);
    }
    page->size.y = 150;
    Draw();
    EXPECT_NEAR(Offset(), 50, .01) << "nobody looks at the void below a list that got shorter";
    page->size.y = 90;
    Draw();
    EXPECT_EQ(area->Position(), vec2(0)) << "all is seen";
    Drag(PixelOf(area->GetNode()), {0, 50}, .1);
    EXPECT_EQ(Offset(), 0);
}

TEST_F(ScrollAreaTest, HasABarThatMovesIt) {
    Node& track = AddBox(canvas, {10, 200});
    track.position.x = 80;
    track.Add<Shape>();
    auto& bar = track.Add<Scrollbar>();
    Node& handle = AddBox(track, {0, 0});
    handle.anchorMin = {0, 0};
    handle.anchorMax = {1, 1};
    bar.vertical = true;
    bar.handle = handle;
    bar.area = *area;
    auto handleFrom = [&] {
        Draw();
        return vec2(handle.anchorMin.y, handle.anchorMax.y) * 100.f;
    };
    EXPECT_LT(glm::distance(handleFrom(), vec2(80, 100)), .01f);
    Drag(PixelOf(track, {0, 70}), {0, -80}, .1);  // not by the middle of the handle
    EXPECT_NEAR(Offset(), 200, .01);
    EXPECT_LT(glm::distance(handleFrom(), vec2(40, 60)), .01f);
    Click(PixelOf(track, {0, -90}));
    EXPECT_NEAR(Offset(), 400, .01);
    page->size.y = 50;
    Draw();
    EXPECT_FALSE(handle.IsActive()) << "nothing to scroll";
}
