#include "engine/ui/canvas.h"

#include <gmock/gmock.h>

#include "engine/base/log.h"
#include "engine/graphics/draw.h"
#include "engine/ui/image.h"
#include "engine/ui/shape.h"
#include "engine/ui/text.h"

using namespace engine;

class CanvasTest : public testing::Test {
protected:
    CanvasTest() { SetScreenSize({812, 375}); }  // one pixel is one unit

    template <class T = Shape>
    T& Add(Node& parent, vec2 at, vec2 size, vec4 color = vec4(1)) {
        Node& node = parent.AddChild("graphic");
        node.position = vec3(at, 0);
        node.size = size;
        auto& graphic = node.Add<T>();
        if constexpr (std::is_base_of_v<Graphic, T>) graphic.color = color;
        return graphic;
    }
    size_t Batches() {
        DrawList list;
        ListWorld(world, ScreenSize(), list);
        return list.items.size();
    }

    FrameLoop frames;
    World world{frames};
    Canvas& canvas = world.Root().AddChild("canvas").Add<Canvas>();
    Node& root = canvas.GetNode();
};

TEST_F(CanvasTest, ScalesWithTheScreen) {
    for (auto [width, height, scale] :
         {std::tuple{812, 375, 1.f}, {1624, 750, 2.f}, {1920, 1080, 2.635f}, {3000, 710, 2.f}}) {
        SetScreenSize(vec2(width, height));
        canvas.OnUpdate();
        EXPECT_NEAR(canvas.ScaleFactor(), scale, .001f);
        EXPECT_NEAR(root.Area().Size().x, float(width) / scale, .2f);
        EXPECT_LT(glm::distance(root.WorldCorners()[2], vec3(width, height, 0)), .01f) << "its top right corner";
    }
}

// Whatever turns, scales, cuts and nests it: the pointer hits a button exactly where the player sees it.
TEST_F(CanvasTest, PointerHitsWhatIsDrawn) {
    const vec4 red(1, 0, 0, 1);
    for (const CanvasMode mode : {CanvasMode::Screen, CanvasMode::Camera}) {
        auto& camera = world.Root().AddChild("camera").Add<Camera>();
        camera.GetNode().rotation = {20, 30, 0};
        canvas.mode = mode;
        canvas.camera = camera;
        Node& window = Add<RectMask>(root, {40, 10}, {200, 120}).GetNode();
        window.rotation.z = 20;
        Node& inner = window.AddChild("inner");
        inner.Add<Canvas>().overrideSorting = true;
        Graphic& button = Add<Image>(inner, {50, 20}, {150, 60}, red);
        button.GetNode().rotation = {0, 0, 30};
        button.GetNode().scale = {1.2f, .8f, 1};

        const Picture picture = TakePicture(world, 812, 375);
        int hits = 0;
        for (int y = 0; y < picture.height; y += 5)
            for (int x = 0; x < picture.width; x += 5) {
                const vec2 place = vec2(x, picture.height - 1 - y) + .5f;
                const auto found = GraphicsAt(world, place);
                const bool isHit = !found.empty() && found[0].graphic == &button;
                hits += isHit;
                EXPECT_EQ(isHit, picture.At(x, y).r > 0) << x << ' ' << y;
            }
        EXPECT_GT(hits, 100);
        window.Destroy();
        camera.GetNode().Destroy();
        frames.Run(0);
    }
}

TEST_F(CanvasTest, TopmostGraphicComesFirst) {
    Graphic& below = Add(root, {}, {100, 100});
    Graphic& above = Add(root, {}, {100, 100});
    Graphic& open = Add(root, {}, {100, 100});
    open.raycastTarget = false;
    auto& front = world.Root().AddChild("front").Add<Canvas>();
    front.sortingOrder = 1;
    Graphic& dialog = Add(front.GetNode(), {}, {50, 50});
    ListWorld(world, ScreenSize(), *std::make_unique<DrawList>());

    auto at = [&](vec2 offset) {
        std::vector<Graphic*> found;
        for (auto& placed : GraphicsAt(world, vec2(406, 187.5f) + offset)) found.push_back(placed.graphic);
        return found;
    };
    EXPECT_THAT(at({0, 0}), testing::ElementsAre(&dialog, &above, &below));
    EXPECT_THAT(at({40, 0}), testing::ElementsAre(&above, &below));
    front.GetNode().Add<CanvasGroup>().blocksRaycasts = false;
    above.GetNode().SetActive(false);
    EXPECT_THAT(at({0, 0}), testing::ElementsAre(&below));
}

TEST_F(CanvasTest, JoinsBatchesOnlyWhenNothingLiesBetween) {
    Add(root, {0, 0}, {50, 50});
    Add<Text>(root, {0, 0}, {50, 50}).text = "a";
    Add(root, {100, 0}, {50, 50});
    Add<Text>(root, {100, 0}, {50, 50}).text = "b";
    EXPECT_EQ(Batches(), 2u);
    Graphic& cover = Add(root, {0, 0}, {50, 50});  // over the first text
    EXPECT_EQ(Batches(), 3u);
    cover.color.a = 0;
    EXPECT_EQ(Batches(), 2u) << "what can't be seen costs nothing";
    cover.color.a = 1;
    cover.CrossFadeAlpha(0, 0);
    EXPECT_EQ(Batches(), 2u) << "nor does what has faded";
    cover.CrossFadeAlpha(1, 0);
    cover.GetNode().Add<Canvas>().SetEnabled(false);
    EXPECT_EQ(Batches(), 2u) << "a canvas that is switched off hides what is on it";
}

TEST_F(CanvasTest, DrawsTheOthersWhenOneFailsAndTellsItOnce) {
    struct Failing : Graphic {
        void Populate(Mesh&) override { throw std::runtime_error("no shape"); }
    };
    Add<Failing>(root, {}, {10, 10});
    Add(root, {}, {10, 10});
    LogCapture log;
    for (int i = 0; i < 3; ++i) EXPECT_EQ(Batches(), 1u);
    EXPECT_THAT(log.Texts(), testing::ElementsAre("Failing on canvas/graphic, drawing: no shape"));
}

TEST_F(CanvasTest, DrawsGradientsOnSizesThatAreNoNumbers) {
    auto& shape = Add(root, {0, 0}, {10, 10});
    shape.colors = {vec4(1), vec4(0, 0, 0, 1)};
    for (float size : {1e38f, NAN, 0.f}) {
        shape.GetNode().size.y = size;
        Batches();
    }
}

TEST_F(CanvasTest, GroupsAndMasksFadeWhatIsBelowThem) {
    Node& group = root.AddChild("group");
    group.size = {100, 100};
    group.Add<CanvasGroup>().alpha = .5f;
    group.Add<RectMask>().softness = {0, 50, 0, 0};  // at the bottom
    Add<Image>(group, {}, {300, 300}, {1, 0, 0, 1}).CrossFadeAlpha(.5f, 0);
    const Picture picture = TakePicture(world, 812, 375);
    EXPECT_NEAR(picture.At(406, 150).r, 64, 1);
    EXPECT_NEAR(picture.At(406, 212).r, 32, 2) << "in the middle of the fade";
    EXPECT_EQ(picture.At(406, 130).r, 0) << "above the mask";
    EXPECT_EQ(picture.At(460, 187).r, 0) << "beside it";
}

TEST_F(CanvasTest, TintsMakeDarkerOrLighter) {
    Add<Image>(root, {}, {10, 10}, {.2f, .4f, .8f, 1}).CrossFadeColor({1.5f, .5f, 1.5f, 1}, 0);
    const Color32 seen = TakePicture(world, 812, 375).At(406, 187);
    EXPECT_NEAR(seen.r, 77, 1);
    EXPECT_NEAR(seen.g, 51, 1);
    EXPECT_EQ(seen.b, 255);
}

TEST_F(CanvasTest, InsetsMoveTheSidesOfAMask) {
    Node& group = root.AddChild("group");
    group.size = {100, 100};
    auto& mask = group.Add<RectMask>();
    Add<Image>(group, {}, {300, 300}, {1, 0, 0, 1});
    struct Case {
        vec4 insets;
        int left, bottom, right, top;  // of what is seen, from the middle
    };
    for (const Case& c : {Case{vec4(0), -50, -50, 50, 50}, Case{{-50, 20, -30, 0}, -100, -30, 80, 50},
                          Case{{0, 60, 0, 60}, 0, 0, 0, 0}}) {
        mask.insets = c.insets;
        const Picture picture = TakePicture(world, 812, 375);
        int left = 0, bottom = 0, right = 0, top = 0;
        for (int y = 0; y < picture.height; ++y)
            for (int x = 0; x < picture.width; ++x) {
                if (picture.At(x, y).r < 128) continue;
                left = std::min(left, x - 406), right = std::max(right, x + 1 - 406);
                top = std::max(top, 187 - y), bottom = std::min(bottom, 186 - y);
            }
        EXPECT_NEAR(left, c.left, 1);
        EXPECT_NEAR(bottom, c.bottom, 1);
        EXPECT_NEAR(right, c.right, 1);
        EXPECT_NEAR(top, c.top, 1);
    }
}

TEST_F(CanvasTest, FillsImagesFromTheirOrigin) {
    struct Case {
        FillMethod method;
        int origin;
        float amount;
        bool clockwise;
        const char* filled;  // bottom left, top left, top right, bottom right
    };
    for (const Case& c : {
             Case{FillMethod::Horizontal, 0, .5f, true, "##.."},
             Case{FillMethod::Vertical, 1, .5f, true, ".##."},
             Case{FillMethod::Radial90, 0, .5f, true, "?#?."},
             Case{FillMethod::Radial180, 0, .5f, true, "##.."},
             Case{FillMethod::Radial180, 0, .5f, false, "..##"},
             Case{FillMethod::Radial360, 2, .25f, true, "..#."},
             Case{FillMethod::Radial360, 0, .75f, true, "###."},
             Case{FillMethod::Radial360, 0, 0, true, "...."},
             Case{FillMethod::Radial360, 0, 1, true, "####"},
         }) {
        Mesh mesh;
        const Rect area{vec2(0), vec2(4)};
        AddShape(mesh, area, {.inward = true}, {});
        FillMesh(mesh, area, c.method, c.origin, c.amount, c.clockwise);
        const vec2 places[] = {{1, 1}, {1, 3}, {3, 3}, {3, 1}};
        for (int i = 0; i < 4; ++i) {
            if (c.filled[i] == '?') continue;  // the border runs through it
            bool isFilled = false;
            for (size_t k = 0; k < mesh.indices.size(); k += 3) {
                auto corner = [&](size_t n) { return vec2(mesh.vertices[mesh.indices[k + n % 3]].position); };
                int left = 0;
                for (size_t n = 0; n < 3; ++n) {
                    const vec2 side = corner(n + 1) - corner(n), to = places[i] - corner(n);
                    left += side.x * to.y - side.y * to.x > 0 ? 1 : -1;
                }
                isFilled |= std::abs(left) == 3;
            }
            EXPECT_EQ(isFilled, c.filled[i] == '#') << int(c.method) << ' ' << c.origin << ' ' << c.amount << ' ' << i;
        }
    }
}
