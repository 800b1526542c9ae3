#include "engine/ui/shape.h"

#include <gmock/gmock.h>

#include "engine/base/storage.h"
#include "engine/graphics/draw.h"
#include "engine/objects/library.h"
#include "engine/ui/canvas.h"

using namespace engine;

class ShapeTest : public testing::Test {
protected:
    ShapeTest() { SetScreenSize({812, 375}); }  // one pixel is one unit

    Shape& Add(vec2 size) {
        Node& node = canvas.GetNode().AddChild("shape");
        node.size = size;
        return node.Add<Shape>();
    }
    // How many pixels of each row it covers, from top to bottom.
    std::vector<float> Rows() {
        const Picture picture = TakePicture(world, 812, 375);
        std::vector<float> rows(size_t(picture.height));
        for (int y = 0; y < picture.height; ++y)
            for (int x = 0; x < picture.width; ++x) rows[size_t(y)] += float(picture.At(x, y).r) / 255;
        return rows;
    }

    FrameLoop frames;
    World world{frames};
    Canvas& canvas = world.Root().AddChild("canvas").Add<Canvas>();
};

TEST_F(ShapeTest, RoundsEachTipOfADiamondByItself) {
    for (const vec2 size : {vec2(300, 160), vec2(160, 300)})
        for (const vec4 radii : {vec4(0, 10, 30, 60), vec4(60, 0, 0, 20), vec4(0, 60, 0, 0), vec4(200)}) {
            Shape& shape = Add(size);
            shape.diamond = true;
            shape.radius = radii;
            const std::vector<float> rows = Rows();
            for (size_t y = 1; y + 1 < rows.size(); ++y)
                if (rows[y - 1] > 1 && rows[y + 1] > 1)
                    EXPECT_LT(rows[y - 1] + rows[y + 1] - 2 * rows[y], .7f) << "a notch in row " << y;
            // The circle in a tip begins that far from it. The largest one fills the diamond.
            const float half = size.y / 2, side = glm::length(size) / 2, widest = size.x * size.y / 4 / side;
            auto cutOff = [&](float radius) {
                radius = std::min(radius, widest);
                return radius * side / (size.x / 2) - radius;
            };
            const auto isSeen = [](float width) { return width > .5f; };
            const auto top = std::ranges::find_if(rows, isSeen) - rows.begin(),
                       bottom = rows.rend() - std::find_if(rows.rbegin(), rows.rend(), isSeen);
            EXPECT_NEAR(float(top), 187.5f - half + cutOff(radii.z), 1.5f);
            EXPECT_NEAR(float(bottom), 187.5f + half - cutOff(radii.x), 1.5f);
            shape.GetNode().Destroy();
            frames.Run(0);
        }
}

TEST_F(ShapeTest, ReadsRadiiAndColoursInTheirShortAndLongForms) {
    const auto folder = DataFolder() / "shapes";
    WriteFileSafely(folder / "short.scene", "Shape { radius: 7  colors: [#FF0000 #0000FF00 #FF0000] }");
    WriteFileSafely(folder / "long.scene", R"(Shape { radius: [1 2 3 4]  colors: {
        colors: [[#FF0000 0.5] [#0000FF 1]]  alphas: [[1 0] [0 0.25]]  mode: Fixed } })");
    WriteFileSafely(folder / "wrong.scene", "Shape { colors: { alphas: [[1 0.5] [0 0.25]] } }");
    Library library(folder);
    const Shape &first = *library.Load<Node>("short")->Get<Shape>(),
                &second = *library.Load<Node>("long")->Get<Shape>();
    EXPECT_EQ(first.radius, vec4(7));
    EXPECT_EQ(first.colors, (Gradient{{1, 0, 0, 1}, {0, 0, 1, 0}, {1, 0, 0, 1}}));
    EXPECT_EQ(first.colors.At(.75f), vec4(.5f, 0, .5f, .5f));
    EXPECT_EQ(second.radius, vec4(1, 2, 3, 4));
    EXPECT_EQ(second.colors.At(.2f), vec4(1, 0, 0, 0));
    EXPECT_EQ(second.colors.At(.6f), vec4(0, 0, 1, 0));
    EXPECT_TRUE(library.problems.empty());
    library.Load<Node>("wrong");
    ASSERT_EQ(library.problems.size(), 1u);
    EXPECT_EQ(library.problems[0].message, "the keys of a gradient must ascend by time");
    std::filesystem::remove_all(folder);
}

TEST_F(ShapeTest, ShowsItsColoursTurnedAndInPart) {
    struct Case {
        float rotation;
        Gradient::Mode mode;
        vec2 place;
        int red;
    };
    Shape& shape = Add({200, 100});
    for (const Case& c : {
             Case{0, Gradient::Mode::Blend, {-50, 40}, 64},     // from left to right
             {90, Gradient::Mode::Blend, {90, -25}, 64},        // upwards
             {downwards, Gradient::Mode::Blend, {90, 25}, 64},  //
             {45, Gradient::Mode::Blend, {40, -40}, 128},       // from corner to corner
             {0, Gradient::Mode::Fixed, {-95, 0}, 255},
         }) {
        shape.colors = {{0, 0, 0, 1}, {1, 0, 0, 1}};
        shape.colors.mode = c.mode;
        shape.colorsRotation = c.rotation;
        const Picture picture = TakePicture(world, 812, 375);
        EXPECT_NEAR(picture.At(406 + int(c.place.x), 187 - int(c.place.y)).r, c.red, 8) << c.rotation;
    }
    shape.showsColors = false;
    shape.fillMethod = FillMethod::Horizontal;
    shape.fillAmount = .25f;
    const Picture picture = TakePicture(world, 812, 375);
    EXPECT_EQ(picture.At(406 - 60, 187).g, 255);
    EXPECT_EQ(picture.At(406 - 40, 187).g, 0);
}
