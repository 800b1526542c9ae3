#include "game/ui/shapes/border.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace Halix::GDUIKit;
using namespace BorderTypes;

namespace {

// The rectangle begins at (0, 0).
template <class T>
struct Drawn {
    Drawn(vec2 size, FillMethod method, int origin, float amount, bool clockwise = false) {
        node.pivot = vec2(0);
        node.size = size;
        image.type = ImageType::Filled;
        image.fillMethod = method;
        image.fillOrigin = origin;
        image.fillAmount = amount;
        image.fillClockwise = clockwise;
    }
    // Each triangle must be clockwise, and they must not overlap: `places` are looked for in all of them.
    float Area() {
        mesh.Clear();
        image.Populate(mesh);
        float area = 0;
        for (size_t i = 0; i < mesh.indices.size(); i += 3) {
            const vec2 a = Corner(i), b = Corner(i + 1) - a, c = Corner(i + 2) - a;
            EXPECT_LE(b.x * c.y - b.y * c.x, .01f) << "triangle " << i / 3 << " turns counter-clockwise";
            area -= (b.x * c.y - b.y * c.x) / 2;
        }
        return area;
    }
    vec2 Corner(size_t index) const { return vec2(mesh.vertices[mesh.indices[index]].position); }
    std::vector<std::pair<int, int>> Corners() {  // rounded to tenths
        Area();
        std::set<std::pair<int, int>> all;
        for (const Vertex& v : mesh.vertices)
            all.insert({int(std::lround(v.position.x * 10)), int(std::lround(v.position.y * 10))});
        return {all.begin(), all.end()};
    }

    Node node;
    T& image = node.Add<T>();
    Mesh mesh;
};

template <class T>
void Frame(Drawn<T>& border, float width, FillType type = FillType::Image) {
    border.image.width = width;
    border.image.fillType = type;
}

constexpr FillMethod methods[] = {FillMethod::Horizontal, FillMethod::Vertical, FillMethod::Radial90,
                                  FillMethod::Radial180, FillMethod::Radial360};

// What one filling leaves out, the opposite one shows.
template <class T>
void ExpectTwoPartsToBeWhole(float width, vec2 size, float whole) {
    for (FillMethod method : methods)
        for (int origin : {0, 1, 2, 3})
            for (float amount : {.02f, .13f, .25f, .4f, .5f, .68f, .75f, .9f, .99f}) {
                const bool isLinear = method == FillMethod::Horizontal || method == FillMethod::Vertical;
                if (isLinear && origin > 1) continue;
                Drawn<T> one(size, method, origin, amount),
                    other(size, method, isLinear ? 1 - origin : origin, 1 - amount, true);
                if constexpr (std::is_base_of_v<Border, T>) {
                    Frame(one, width);
                    Frame(other, width);
                }
                const float first = one.Area(), second = other.Area();
                EXPECT_NEAR(first + second, whole, whole * 1e-3f)
                    << int(method) << " from " << origin << ", " << amount << ": " << first;
            }
}

TEST(FilledImageTest, ShowsWhatTheFillingReaches) {
    Drawn<FilledImage> half({200, 100}, FillMethod::Radial180, 1, .7f, true);
    EXPECT_THAT(half.Corners(),
                testing::UnorderedElementsAre(std::pair(0, 500), std::pair(0, 1000), std::pair(2000, 1000),
                                              std::pair(2000, 0), std::pair(688, 0)));
    EXPECT_NEAR(Drawn<DiamondImage>({100, 60}, FillMethod::Radial90, 2, .35f).Area(), 1531.7f, 1.5f);
    ExpectTwoPartsToBeWhole<FilledImage>(0, {120, 50}, 6000);
    ExpectTwoPartsToBeWhole<DiamondImage>(0, {50, 120}, 3000);

    Drawn<FilledImage> wrong({10, 10}, FillMethod::Vertical, 2, .5f);
    EXPECT_THROW(wrong.Area(), std::out_of_range);
    wrong.image.fillOrigin = 0;
    wrong.image.fillAmount = .0009f;
    EXPECT_TRUE(wrong.Corners().empty());
}

TEST(BorderTest, ShowsWhatTheFillingOfAnImageReaches) {
    Drawn<RectBorder> rectangle({160, 90}, FillMethod::Radial90, 3, .8f, true);
    Frame(rectangle, 8);
    EXPECT_NEAR(rectangle.Area(), 2962.9f, 3);
    struct Case {
        vec2 size;
        float width, amount, area;
    };
    for (const Case& c : {Case{{200, 100}, 10, .45f, 2570.8f}, {{300, 40}, 18, .1f, 3464.4f}}) {
        Drawn<DiamondBorder> diamond(c.size, FillMethod::Radial90, 0, c.amount);
        Frame(diamond, c.width);
        EXPECT_NEAR(diamond.Area(), c.area, c.area * 1e-3f);
    }
    ExpectTwoPartsToBeWhole<RectBorder>(10, {100, 60}, 6000 - 80 * 40);
    ExpectTwoPartsToBeWhole<RectBorder>(40, {100, 60}, 6000);  // no hole is left
    const float diagonal = glm::length(vec2(100, 60));
    const vec2 hole(100 - 2 * 5 * diagonal / 60, 60 - 2 * 5 * diagonal / 100);
    ExpectTwoPartsToBeWhole<DiamondBorder>(5, {100, 60}, 3000 - hole.x * hole.y / 2);
}

TEST(BorderTest, RunsAroundFromItsOrigin) {
    struct Case {
        vec2 size;
        float width;
        OriginCategory category;
        int origin;
        OriginCornerAnchor anchor;
        float ratio, amount;
        bool clockwise;
        float area;
        Rect around;  // what is drawn
    };
    constexpr auto edge = OriginCategory::MidEdge, corner = OriginCategory::Corner;
    constexpr auto begin = OriginCornerAnchor::Begin, tip = OriginCornerAnchor::Mid, end = OriginCornerAnchor::End;
    for (const Case& c : {
             Case{{120, 60},
                  10,
                  corner,
                  int(OriginCorner::TopLeft),
                  begin,
                  1,
                  .3f,
                  true,
                  971.4f,
                  {{0, 50}, {97.14f, 60}}},
             {{100, 100}, 50, edge, 0, tip, 0, .25f, false, 2500, {{50, 0}, {100, 50}}},
             // Corners count nothing, so that the way is 320 long.
             {{100, 100}, 10, edge, int(OriginSide::Bottom), tip, 0, .0625f, false, 200, {{50, 0}, {70, 10}}},
             {{100, 100}, 10, edge, int(OriginSide::Bottom), tip, 0, .0625f, true, 200, {{30, 0}, {50, 10}}},
             {{100, 100}, 10, edge, int(OriginSide::Left), tip, 0, .0625f, true, 200, {{0, 50}, {10, 70}}},
             {{100, 100}, 10, corner, int(OriginCorner::TopRight), end, 0, .125f, false, 400, {{50, 90}, {90, 100}}},
             {{100, 100}, 10, corner, int(OriginCorner::TopRight), tip, 0, .125f, true, 450, {{90, 50}, {100, 100}}},
         }) {
        Drawn<RectBorder> border(c.size, {}, 0, c.amount, c.clockwise);
        Frame(border, c.width, FillType::BorderSpecific);
        border.image.originCategory = c.category;
        border.image.originIndex = c.origin;
        border.image.originAnchor = c.anchor;
        border.image.cornerRadiusRatio = c.ratio;
        EXPECT_NEAR(border.Area(), c.area, c.area * 1e-3f);
        Rect around{vec2(1e9f), vec2(-1e9f)};
        for (const Vertex& v : border.mesh.vertices)
            around = {glm::min(around.min, vec2(v.position)), glm::max(around.max, vec2(v.position))};
        EXPECT_LT(glm::distance(around.min, c.around.min) + glm::distance(around.max, c.around.max), .02f)
            << around.min.x << ' ' << around.min.y << ' ' << around.max.x << ' ' << around.max.y;
    }

    // Half the way around shows half the ring, wherever it begins.
    for (bool clockwise : {false, true})
        for (int origin : {0, 1, 2, 3})
            for (auto category : {edge, corner}) {
                Drawn<DiamondBorder> diamond({200, 100}, {}, 0, .5f, clockwise);
                Frame(diamond, 10, FillType::BorderSpecific);
                diamond.image.originCategory = category;
                diamond.image.originIndex = origin;
                diamond.image.cornerRadiusRatio = 1;
                const float half = diamond.Area();
                diamond.image.fillAmount = 1;
                EXPECT_NEAR(half, diamond.Area() / 2, 1) << origin;
                diamond.image.width = 90;  // no hole is left
                diamond.image.cornerRadiusRatio = 0;
                diamond.image.fillAmount = .5f;
                EXPECT_NEAR(diamond.Area(), 5000, 5) << origin;
            }
    Drawn<DiamondBorder> first({200, 100}, {}, 0, .1f);  // from the lowest tip to the right one
    Frame(first, 10, FillType::BorderSpecific);
    first.Area();
    for (const Vertex& v : first.mesh.vertices) EXPECT_TRUE(v.position.x > 99 && v.position.y < 50);
}

TEST(BorderTest, LiesInsideOnOrOutsideOfItsRectangle) {
    for (auto [alignment, area] :
         {std::pair(Alignment::Inside, 2400.f), {Alignment::Middle, 2800}, {Alignment::Outside, 3200}}) {
        Drawn<RectBorder> border({100, 40}, {}, 0, 1);
        Frame(border, 10, FillType::None);
        border.image.alignment = alignment;
        EXPECT_EQ(border.Area(), area);
    }
    Drawn<DiamondBorder> flat({100, 0}, {}, 0, 1);
    Frame(flat, 10, FillType::None);
    flat.image.alignment = Alignment::Outside;
    EXPECT_TRUE(flat.Corners().empty());
}

}  // namespace
