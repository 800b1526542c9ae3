#include "game/ui/widgets/circular_scroll_view.h"

#include "engine/ui/slider.h"
#include "tests/engine/ui/page.h"

using namespace engine;
using namespace Halix::UI;

struct WheelTest : PageTest {
    CircularScrollView* wheel = nullptr;
    std::string clicked;

    WheelTest() {
        Node form("wheel");
        form.size = {700, 200};
        form.Add<Shape>();
        auto& view = form.Add<CircularScrollView>();
        view.itemPlacement = {.itemSize = {142, 142}, .radius = 700, .angle = .213f, .scaleDeltaPerItem = .24f};
        view.numActiveItems = 2;
        wheel = Instantiate(form, canvas).Get<CircularScrollView>();
        wheel->ItemClicked.Add(world, [this](int index) { clicked += std::to_string(index) + " "; });
    }
    void Add(int count) {
        CircularScrollView::Items items;
        for (int i = 0; i < count; ++i) items.push_back(canvas.AddChild("song").Add<CircularScrollViewItem>());
        wheel->AddItems(items);
        loop.Run(.01);
    }
    Node& ContainerOf(int index) const { return *wheel->items[size_t(index)]->GetNode().Parent(); }
    std::string Shown() const {  // from left to right
        std::map<float, int> places;
        for (int i = 0; i < int(wheel->items.size()); ++i)
            if (ContainerOf(i).IsActive()) places[ContainerOf(i).position.x] = i;
        std::string all;
        for (auto& [x, index] : places) all += std::to_string(index) + " ";
        return all;
    }
};

TEST_F(WheelTest, StandsOnACircle) {
    Add(10);
    EXPECT_EQ(Shown(), "8 9 0 1 2 ");
    const Node &front = ContainerOf(0), &next = ContainerOf(1);
    EXPECT_EQ(vec2(front.position), vec2(0));
    EXPECT_NEAR(next.position.x, 148, .05);
    EXPECT_NEAR(next.position.y, -15.8, .05);
    EXPECT_NEAR(next.rotation.z, -12.2, .05);
    EXPECT_NEAR(next.Area().Size().x, 107.9, .05);
    EXPECT_EQ(wheel->items[2]->Displacement(), 2);
    wheel->SetAdditionalScale(.5f);
    EXPECT_NEAR(next.position.x, 74, .05);
    EXPECT_NEAR(next.Area().Size().x, 54, .05);
}

TEST_F(WheelTest, TurnsTheShorterWay) {
    Add(12);
    wheel->ShowItem(1, false);
    wheel->ShowItem(11, false);
    EXPECT_EQ(wheel->Position(), -1);
    EXPECT_EQ(wheel->ConfirmedIndex(), 11);
    wheel->ShowItem(5, false);
    EXPECT_EQ(wheel->Position(), 5) << "half way round it goes forward";

    for (int i = 0; i < 3; ++i) wheel->GoToNext();
    wheel->ClickItem();
    EXPECT_EQ(clicked, "8 ") << "the one that it heads for";
    RunFor(.25);
    EXPECT_NEAR(wheel->Position(), 6.5, .1) << "six items a second";
    EXPECT_EQ(wheel->ConfirmedIndex(), 5);
    RunFor(.3);
    EXPECT_EQ(wheel->Position(), 8);
    EXPECT_EQ(wheel->ConfirmedIndex(), 8);
}

TEST_F(WheelTest, FollowsTheHand) {
    Add(12);
    wheel->ShowItem(3, false);
    const vec2 middle = PixelOf(wheel->GetNode());
    Press(middle);
    Inputs().MovePointer(middle - vec2(10, 0));  // the drag begins here
    loop.Run(.01);
    Inputs().MovePointer(middle - vec2(135, 0));
    RunFor(.4);
    EXPECT_NEAR(wheel->Position(), 5.5, 1e-4);
    Release();
    RunFor(.2);
    EXPECT_EQ(wheel->Position(), 6);

    wheel->ShowItem(0, false);
    Click(PixelOf(ContainerOf(0)));
    EXPECT_EQ(clicked, "0 ");
    Drag(PixelOf(ContainerOf(0)), {7, 0}, .05);  // a tap that slips
    EXPECT_EQ(clicked, "0 0 ");
    Drag(PixelOf(wheel->GetNode(), {0, -90}), {9, 0}, .05);
    EXPECT_EQ(wheel->NormalizedPosition(), 0) << "and beside all songs it stays where it was";
    Click(PixelOf(ContainerOf(11)));
    RunFor(.3);
    EXPECT_EQ(wheel->ConfirmedIndex(), 11);
    EXPECT_EQ(clicked, "0 0 ");

    Press(middle);
    Inputs().MovePointer(middle + vec2(80, 0));
    loop.Run(.01);
    Inputs().MovePointer(middle + vec2(100, 0));
    loop.Run(.01);
    wheel->SetEnabled(false);
    Release();
    wheel->SetEnabled(true);
    RunFor(.3);
    EXPECT_EQ(wheel->Position(), std::round(wheel->Position())) << "a drag ends when the wheel is switched off";
}

TEST_F(WheelTest, ADoubleClickMeansOneItem) {
    Add(12);
    const vec2 front = PixelOf(ContainerOf(0)), next = PixelOf(ContainerOf(1));
    for (double pause : {.05, .12, .25}) {  // while the wheel turns, and when it rests again
        wheel->ShowItem(0, false);
        Click(next);
        RunFor(pause);
        Click(next);
        RunFor(.5);
        EXPECT_EQ(wheel->ConfirmedIndex(), 1) << pause;
    }
    EXPECT_EQ(clicked, "");
    Click(next);
    RunFor(.2);
    Click(front);
    EXPECT_EQ(clicked, "2 ") << "two quick clicks at two places are no double click";
    RunFor(.2);
    Click(next);
    RunFor(.2);
    EXPECT_EQ(wheel->ConfirmedIndex(), 3) << "and two calm ones at one place neither";
}

TEST_F(WheelTest, GrowsAndShrinks) {
    std::string confirmed;
    ForEach(world, wheel->ConfirmedIndexProperty().Changes(), [&](int index) {
        confirmed += std::to_string(index) + " ";
    }).Forget();
    wheel->ShowItem(3, true);  // nothing there yet
    wheel->ClickItem();
    Add(12);
    wheel->ShowItem(11, false);
    for (int i = 0; i < 7; ++i) wheel->RemoveLastItem();
    loop.Run(.01);
    EXPECT_LT(wheel->ConfirmedIndex(), 5);
    EXPECT_EQ(wheel->GetNode().Children().size(), 5u);
    wheel->ShowItem(0, false);
    EXPECT_EQ(Shown(), "3 4 0 1 2 ");
    wheel->GoToNext();
    RunFor(.07);  // between two songs the leftmost one isn't taken away for the right side
    EXPECT_EQ(Shown(), "3 4 0 1 2 ");
    wheel->ClearItems();
    loop.Run(.01);
    EXPECT_EQ(wheel->QuickIndex(), 0);
    EXPECT_TRUE(wheel->GetNode().Children().empty());
    EXPECT_EQ(clicked, "");
}

TEST_F(WheelTest, MovesWithItsSlider) {
    Node form("slider");
    form.size = {100, 10};
    form.Add<Shape>();
    form.Add<Slider>();
    Node& track = Instantiate(form, canvas);
    track.position.y = 150;
    wheel->slider = track.Get<Slider>();
    Add(11);
    wheel->ShowItem(5, false);
    EXPECT_EQ(wheel->slider->value, .5f);
    Click(PixelOf(track, {20, 0}));
    RunFor(.5);
    EXPECT_EQ(wheel->Position(), 7);
    Drag(PixelOf(track, {20, 0}), {-33, 0}, .4);
    RunFor(.5);
    EXPECT_EQ(wheel->ConfirmedIndex(), 4);
}

TEST_F(WheelTest, FitsTheShapeOfTheScreen) {
    auto& scaler = wheel->GetNode().Add<CircularScrollViewScaler>();
    SetScreenSize({2400, 1080});
    LayOut(canvas);
    EXPECT_NEAR(wheel->AdditionalScale(), .8, 1e-3);
    scaler.SetEnabled(false);
    EXPECT_EQ(wheel->AdditionalScale(), 1);
}
