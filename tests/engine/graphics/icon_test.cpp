#include <gtest/gtest.h>

#include "engine/base/storage.h"
#include "engine/graphics/texture.h"
#include "engine/objects/library.h"

using namespace engine;

struct IconTest : testing::Test {
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "icons";
    IconTest() { std::filesystem::create_directories(folder); }
    ~IconTest() override { std::filesystem::remove_all(folder); }

    Picture Draw(const std::string& text) {
        WriteFileSafely(folder / "drawn.icon", text);
        return Library(folder).Load<Texture>("drawn")->Read();
    }
    static Color32 At(const Picture& picture, float x, float y) {  // on the grid of 24
        const float scale = float(picture.width) / 24;
        return picture.At(int(x * scale), int(y * scale));
    }
};

TEST_F(IconTest, DrawsEachForm) {
    struct Case {
        const char* text;
        vec2 inside, outside;
    };
    for (auto& [text, inside, outside] :
         std::initializer_list<Case>{{"L4,12,20,12", {3.5f, 12}, {12, 14}},
                                     {"D12,12,6,10", {12, 3}, {17, 6}},
                                     {"d12,12,10,10", {6.5f, 6.5f}, {12, 12}},
                                     {"o12,12,5", {16, 12}, {16, 16}},
                                     {"O12,12,5", {17, 12}, {12, 12}},
                                     {"R4,4,16,8,2", {18, 8}, {4.2f, 4.2f}},
                                     {"r4,4,16,8,2", {20, 8}, {12, 8}},
                                     {"T4,4,20,4,4,20", {5, 5}, {18, 18}},
                                     {"A12,12,8,0,90", {17.6f, 17.6f}, {17.6f, 6.4f}}}) {
        const Picture picture = Draw(text);
        EXPECT_EQ(At(picture, inside.x, inside.y), (Color32{255, 255, 255, 255})) << text;
        EXPECT_EQ(At(picture, outside.x, outside.y).a, 0) << text;
    }
}

TEST_F(IconTest, LaysColoursOverEachOther) {
    const Picture picture = Draw("#FF0000 D12,12,12,12\n#00FF0080 W6 L6,12,18,12\n#0000FF L12,12,12,12");
    EXPECT_EQ(At(picture, 12, 4), (Color32{255, 0, 0, 255}));
    EXPECT_NEAR(At(picture, 8, 14).g, 128, 2);
    EXPECT_NEAR(At(picture, 8, 14).r, 127, 2);
    EXPECT_EQ(At(picture, 12, 12), (Color32{0, 0, 255, 255}));
    EXPECT_NEAR(At(picture, 12, 14).g, 128, 2) << "each colour begins with lines of the usual width";
}

TEST_F(IconTest, TellsWhatItCannotRead) {
    for (const char* text : {"", "Q1,2", "o12,12", "L1,2,x,4", "#12 o12,12,5"}) {
        WriteFileSafely(folder / "drawn.icon", text);
        Library library(folder);
        EXPECT_EQ(library.Load<Texture>("drawn")->width, 8) << "chequered";
        EXPECT_EQ(library.problems.size(), 1u) << text;
    }
}
