#include "engine/ui/image.h"

#include <gtest/gtest.h>

#include "engine/base/storage.h"
#include "engine/graphics/picture.h"
#include "engine/objects/library.h"

using namespace engine;

// A picture of 20 by 10 pixels whose sprite is its left half, with a border and cut-off empty edges.
class SpriteTest : public testing::Test {
protected:
    SpriteTest() {
        AddPictureLoader(library);
        node.pivot = vec2(0);
        node.size = {200, 100};
        image.sprite = library.Load<Texture>("panel");
    }
    ~SpriteTest() override { std::filesystem::remove_all(folder); }

    // Where a place of the picture, in pixels, is shown.
    std::optional<vec2> PlaceOf(vec2 pixel) {
        Mesh mesh;
        image.Populate(mesh);
        for (const Vertex& v : mesh.vertices)
            if (glm::distance(vec2(v.uv0) * vec2(20, 10), pixel) < .001f) return vec2(v.position);
        return std::nullopt;
    }

    static std::filesystem::path MakeFolder() {
        const auto folder = DataFolder() / "sprites";
        std::filesystem::create_directories(folder);
        SavePng({20, 10, std::vector<Color32>(200)}, folder / "panel.png");
        WriteFileSafely(folder / "panel.sprite",
                        "rect: { min: [0 0] max: [10 10] }  border: [2 2 2 2]  padding: [5 0 5 10]\n"
                        "vertices: [[0 0] [0 10] [10 0]]  triangles: [0 1 2]");
        return folder;
    }

    const std::filesystem::path folder = MakeFolder();
    Library library{folder};
    FrameLoop frames;
    Node node;
    Image& image = node.Add<Image>();
};

TEST_F(SpriteTest, HaveAFormOfTheirOwn) {
    EXPECT_TRUE(library.problems.empty());
    struct Case {
        ImageType type;
        bool preservesAspect, usesMesh;
        vec2 pixel, place;
    };
    // With its empty edges the sprite has 20 by 20 pixels.
    for (const Case& c : {Case{ImageType::Simple, false, false, {0, 0}, {50, 0}},
                          {ImageType::Simple, false, false, {10, 10}, {150, 50}},
                          {ImageType::Simple, true, false, {10, 10}, {75, 50}},
                          {ImageType::Simple, false, true, {0, 10}, {50, 50}},
                          {ImageType::Sliced, false, false, {2, 2}, {7, 2}},
                          {ImageType::Sliced, false, false, {10, 10}, {195, 90}}}) {
        image.type = c.type;
        image.preserveAspect = c.preservesAspect;
        image.useSpriteMesh = c.usesMesh;
        const auto place = PlaceOf(c.pixel);
        ASSERT_TRUE(place);
        EXPECT_LT(glm::distance(*place, c.place), .01f) << place->x << ' ' << place->y;
    }
    EXPECT_FALSE(PlaceOf({20, 10})) << "that isn't part of the sprite";
    image.type = ImageType::Simple;
    image.useSpriteMesh = true;
    EXPECT_FALSE(PlaceOf({10, 10})) << "its mesh leaves that corner out";
}
