#include <gtest/gtest.h>

#include "engine/ui/canvas.h"
#include "game/core/collections.h"
#include "game/core/date_time.h"
#include "game/core/edition.h"
#include "game/core/geometry.h"
#include "game/core/plain_text.h"
#include "game/core/text.h"

using namespace Durazi;
using engine::vec3;

TEST(Edition, PredicatesAgreeWithTheEdition) {
    struct Case {
        Edition edition;
        bool production, desktop, android, tv;
    };
    for (auto& [edition, production, desktop, android, tv] : std::initializer_list<Case>{
             {Edition::Editor, false, false, false, false},
             {Edition::Development, false, false, false, false},
             {Edition::Steam, true, true, false, false},
             {Edition::Android, true, false, true, false},
             {Edition::AndroidTv, true, false, true, true},
             {Edition::Ostrel, true, false, true, false},
             {Edition::Desktop, true, true, false, false},  // last: what the other tests expect
         }) {
        SetEdition(edition);
        SCOPED_TRACE(engine::EnumName(edition));
        EXPECT_EQ(PlatformUtils::IsProduction(), production);
        EXPECT_EQ(PlatformUtils::IsProdBuildOnMacOrPC(), desktop);
        EXPECT_EQ(PlatformUtils::IsOnAndroidDevice(), android);
        EXPECT_EQ(PlatformUtils::IsOnTv(), tv);
    }
}

TEST(RandomUtils, EveryElementComesUp) {
    std::vector<int> songs(17), times(17);
    for (int i = 0; i < 17; ++i) songs[i] = i;
    for (int i = 0; i < 2000; ++i) ++times[RandomUtils::RandElement(songs)];
    EXPECT_GT(std::ranges::min(times), 0);
    EXPECT_EQ(RandomUtils::RandInt(4, 4), 4);
    EXPECT_THROW(RandomUtils::RandInt(5, 4), std::invalid_argument);
    EXPECT_THROW(RandomUtils::RandElement(std::vector<int>()), std::out_of_range);
    EXPECT_EQ(ListExtension::RandomlyPickOne(std::vector<std::string>()), "");
    ListExtension::Shuffle(songs);
    std::ranges::sort(songs);
    for (int i = 0; i < 17; ++i) EXPECT_EQ(songs[i], i);
    EXPECT_EQ(RandomUtils::ComputeHash("abc"), int32_t(0x98500190));
}

TEST(Batch, GroupsInOrder) {
    for (auto [count, text] : {std::pair(7, "[0,1,2][3,4,5][6]"), {6, "[0,1,2][3,4,5]"}, {0, ""}}) {
        std::vector<int> all(count);
        for (int i = 0; i < count; ++i) all[i] = i;
        std::string seen;
        for (auto group : EnumerableUtils::Batch(all, 3)) seen += StringUtils::ToArrayString(group);
        EXPECT_EQ(seen, text);
    }
}

namespace {
enum class Mode { Lane, Hand, Both };
std::string_view DescriptionOf(Mode mode) {
    return mode == Mode::Both ? "Lane & Hand" : "";
}
enum class Offset { Before = -1, None, After };
}  // namespace

TEST(EnumExtension, StepsRoundAndDescribes) {
    using namespace EnumExtension;
    EXPECT_EQ(EnumNext(Mode::Both), Mode::Lane);
    EXPECT_EQ(EnumPrev(Mode::Lane), Mode::Both);
    EXPECT_EQ(EnumNext(Mode(77)), Mode::Lane);
    EXPECT_EQ(EnumNext(Offset::After), Offset::Before);  // ordered as unsigned numbers
    EXPECT_EQ(GetDescription(Mode::Both), "Lane & Hand");
    EXPECT_EQ(GetDescription(Mode::Hand), "Hand");
    EXPECT_EQ(ValueNamed<Mode>("hAND"), Mode::Hand);
    EXPECT_THROW(ValueNamed<Mode>("Foot"), std::invalid_argument);
}

TEST(StringUtils, JoinsAndChangesLetters) {
    EXPECT_EQ(StringUtils::ToArrayString(std::vector<std::string>{"", "a"}), "[,a]");
    EXPECT_EQ(StringUtils::ToUpperFirstLetter("abc"), "Abc");
    EXPECT_EQ(StringUtils::ToUpperFirstLetter("één"), "Één");
    EXPECT_EQ(StringUtils::ToUpperFirstLetter(""), "");
    EXPECT_EQ(StringUtils::ToLower("HDMI 2 Été"), "hdmi 2 Été");
    EXPECT_EQ(StringUtils::ToOneLine("Night\nShift"), "Night Shift");
}

TEST(UDateTime, ReadsAndWritesDates) {
    UDateTime date;
    EXPECT_TRUE(date.SetDateTime("1970-01-01"));
    EXPECT_EQ(date.ticks, 621'355'968'000'000'000);
    for (std::string text : {"2024-02-29 23:59:58", "2023-04-01 00:00:00.0000001"}) {
        EXPECT_TRUE(date.SetDateTime(text));
        EXPECT_EQ(date.dateTime(), text);
    }
    for (auto text : {"", "2023-02-29", "2023-04", "2023-04-01 18", "2023-04-01 24:00:00", "2023-04-01x"})
        EXPECT_FALSE(date.SetDateTime(text)) << text;
}

TEST(Geometry, FramesAndPlaces) {
    Space3d space{{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}};
    EXPECT_EQ(GeometryUtils::TransformFromWorldToLocal({1, 0, 0}, space), vec3(0, -1, 0));
    EXPECT_EQ(GeometryUtils::TransformFromLocalToWorld({0, -1, 0}, space), vec3(1, 0, 0));

    engine::Node parent, &child = parent.AddChild("child");
    parent.rotation = {0, 90, 0};
    child.position = {1, 2, 3};
    child.rotation = {20, -30, 40};
    TransformExtension::SetLocalY(child, 5);
    TransformData data;
    data.LoadFromTransform(child);
    EXPECT_EQ(data.localPosition, vec3(1, 5, 3));
    EXPECT_NEAR(data.position.x, 3, 1e-5);
    EXPECT_NEAR(data.eulerAngles.x, 20, 1e-3);
    EXPECT_NEAR(data.eulerAngles.y, 60, 1e-3);
    EXPECT_NEAR(data.eulerAngles.z, 40, 1e-3);
}

TEST(Geometry, ScreenSizesAndRectangles) {
    engine::vec2 before = engine::ScreenSize();
    for (auto [width, height, scale] :
         {std::tuple(812.f, 375.f, 1.f), {1624, 750, 2}, {1920, 1080, 2.635f}, {1024, 768, 1.6465f}}) {
        engine::SetScreenSize({width, height});
        EXPECT_NEAR(ScreenSizeManager::GetScaleFactor(), scale, 1e-3);
        EXPECT_NEAR(ScreenSizeManager::GetFixedCanvasWidth(), width / scale, 0.5);
    }
    engine::SetScreenSize({100, 100});
    engine::FrameLoop loop;
    engine::World world(loop);
    auto& camera = world.Root().AddChild("camera").Add<engine::Camera>();
    camera.orthographicSize = 5;  // 10 pixels a metre
    auto& element = world.Root().AddChild("element");
    element.position = {1, 0, 10};
    element.size = {2, 4};
    auto screen = RectUtils::GetScreenRect(element, camera);
    EXPECT_NEAR(screen.min.x, 50, 1e-3);
    EXPECT_NEAR(screen.Size().y, 40, 1e-3);
    element.rotation.z = 180;
    EXPECT_NEAR(RectUtils::GetScreenRect(element, camera).Size().y, -40, 1e-3);
    element.rotation.z = 0;
    auto inWorld = RectUtils::GetWorldRect(element, 3);
    EXPECT_EQ(inWorld.min, engine::vec2(0, -2));
    EXPECT_EQ(inWorld.Size(), engine::vec2(6, 12));
    engine::SetScreenSize(before);
}
