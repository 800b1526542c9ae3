#include "engine/objects/geometry.h"

#include <gtest/gtest.h>

#include <optional>

using namespace engine;

TEST(GeometryTest, ReadsColoursAsHexadecimalDigits) {
    struct Case {
        const char* text;
        std::optional<vec4> color;
    };
    for (const Case& c : {Case{"#FF0033", vec4(1, 0, .2f, 1)},
                          {"#ff003333", vec4(1, 0, .2f, .2f)},
                          {"#FF00", {}},
                          {"FF0033", {}},
                          {"#FF00G0", {}},
                          {"#-10000", {}},
                          {"#FF003333F", {}},
                          {"", {}}}) {
        vec4 color(0);
        EXPECT_EQ(ReadHexColor(color, c.text), c.color.has_value()) << c.text;
        EXPECT_EQ(color, c.color.value_or(vec4(0))) << c.text;
    }
}
