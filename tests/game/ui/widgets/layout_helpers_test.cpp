#include "game/ui/widgets/layout_helpers.h"

#include "engine/ui/image.h"
#include "tests/engine/ui/page.h"

using namespace engine;
using namespace Durazi;

struct LayoutHelpersTest : PageTest {};

static Node& AddBoxes(Node& parent, std::initializer_list<float> lengths) {
    for (const float length : lengths) PageTest::AddBox(parent, vec2(length));
    parent.Children()[1]->SetActive(false);
    return parent;
}

TEST_F(LayoutHelpersTest, BoundsWhatAContentMayTake) {
    Node& list = AddBoxes(AddBox(canvas, {0, 0}), {10, 20, 30});
    auto& height = list.Add<BoundedHeightLayoutElement>();
    height.offset = 5;
    height.maxHeight = 100;
    EXPECT_EQ(WishOf(list, Y).preferred, 45) << "hidden children add nothing";
    height.maxHeight = 40;
    EXPECT_EQ(WishOf(list, Y).preferred, 40);
    height.content = *list.Children()[2];
    EXPECT_EQ(WishOf(list, Y).preferred, 35);

    Node& row = AddBoxes(AddBox(canvas, {0, 0}), {10, 20, 30});
    row.Add<BoundedWidthLayoutElement>().maxWidth = 100;
    EXPECT_EQ(WishOf(row, X).preferred, 60) << "here they count";
    Node& follower = AddBox(canvas, {0, 0});
    follower.Add<LayoutElementPropagator>().delegateObject = row;
    EXPECT_EQ(WishOf(follower, X).preferred, 60);
}

TEST_F(LayoutHelpersTest, ASectionClosesWithoutSqueezingWhatItHolds) {
    Node& column = AddBox(canvas, {0, 0});
    column.Add<VerticalGroup>();
    Node& section = AddBox(column, {0, 0});
    auto& group = section.Add<CollapsibleLayoutGroup>();
    group.direction = CollapsibleLayoutGroup::Direction::Vertical;
    Node& first = AddBox(section, {50, 40});
    AddBox(section, {50, 40});
    for (const float ratio : {1.f, .5f, 0.f}) {
        group.expandRatio = ratio;
        LayOut(canvas);
        EXPECT_EQ(column.Area().Size(), vec2(50, 80 * ratio));
        EXPECT_EQ(first.Area().Size(), vec2(50, 40));
    }
}

TEST_F(LayoutHelpersTest, AColumnLeans) {
    Node& column = AddBox(canvas, {100, 200});
    column.Add<SlantedVerticalLayoutGroup>().spacing = 120;
    Node &top = AddBox(column, {10, 40}), &bottom = AddBox(column, {10, 40});
    LayOut(canvas);
    EXPECT_NEAR(top.ToParent()[3].x, 14.1, .01);
    EXPECT_NEAR(bottom.ToParent()[3].x, -14.1, .01);
}

TEST_F(LayoutHelpersTest, ScrollsOnlyWhatIsLarger) {
    Node window("window");
    window.size = {100, 100};
    auto& scroll = window.Add<ScrollArea>();
    scroll.content = window.AddChild("content");
    scroll.content->Add<VerticalGroup>();
    AddBox(*scroll.content, {50, 60});
    window.Add<RectMask>();
    window.Add<AutoVerticalSoftMask>();
    window.Add<ScrollRectContentSizeFixer>().supportVertical = true;
    Node& node = Instantiate(window, canvas);
    auto& area = *node.Get<ScrollArea>();
    auto& mask = *node.Get<RectMask>();
    auto& soft = *node.Get<AutoVerticalSoftMask>();
    LayOut(canvas);
    EXPECT_FALSE(area.vertical);
    EXPECT_FALSE(mask.IsEnabled());
    EXPECT_EQ(area.content->Area().Size().y, 100) << "as large as the window at least";

    area.content->Children()[0]->size.y = 300;
    LayOut(canvas);
    EXPECT_TRUE(area.vertical);
    for (auto& [position, softness] :
         {std::pair(1.f, soft.bottomOnly), {.5f, soft.full}, {.01f, soft.full}, {0.f, soft.topOnly}}) {
        area.SetPosition({0, position});
        EXPECT_EQ(mask.softness, softness) << position;
    }
}

TEST_F(LayoutHelpersTest, PicturesFitWithoutDistortion) {
    auto& image = canvas.AddChild("picture").Add<RawImage>();
    auto& fitter = image.GetNode().Add<RawImageUVRectAspectFitter>();
    fitter.aspectRatio = 2;
    using Mode = RawImageUVRectAspectFitter::AspectMode;
    struct Case {
        Mode mode;
        vec2 size;
        vec4 uv;  // corner and size
    };
    for (auto& [mode, size, uv] :
         {Case{Mode::AspectFill, {100, 100}, {.25f, 0, .5f, 1}}, Case{Mode::AspectFill, {400, 100}, {0, .25f, 1, .5f}},
          Case{Mode::AspectFit, {100, 100}, {0, -.5f, 1, 2}},
          Case{Mode::HeightControlsWidth, {400, 100}, {-.5f, 0, 2, 1}},
          Case{Mode::WidthControlsHeight, {100, 100}, {0, -.5f, 1, 2}}}) {
        fitter.mode = mode;
        fitter.UpdateRect(size, image);
        EXPECT_EQ(vec4(image.uvRect.min, image.uvRect.Size()), uv) << int(mode) << ' ' << size.x;
    }
    fitter.mode = Mode(4);
    EXPECT_THROW(fitter.UpdateRect({1, 1}, image), std::out_of_range);
}

TEST_F(LayoutHelpersTest, MeasuresRectangles) {
    Node &window = AddBox(canvas, {200, 100}), &inner = AddBox(window, {-20, -10}), &button = AddBox(inner, {40, 20});
    inner.anchorMin = {0, 0};
    inner.anchorMax = {1, 1};
    button.anchorMin = button.anchorMax = {0, 1};
    button.position = {30, -20, 0};
    const Rect found = Halix::Util::RectTransformExtensions::GetRelativeRect(button, window);
    EXPECT_EQ(found.min, vec2(20, 65));
    EXPECT_EQ(found.max, vec2(60, 85));
    EXPECT_THROW(Halix::Util::RectTransformExtensions::GetRelativeRect(window, button), std::invalid_argument);

    const VerticalSpan span{0, 10};
    EXPECT_FALSE(span.Intersection({10, 20}));
    EXPECT_EQ(span.Intersection({5, 20})->Height(), 5);
    EXPECT_FALSE(span.IsLargerThan(span.Shift(3)));
    EXPECT_TRUE(span.IsLargerThan({}));
}
