#include "engine/graphics/frame.h"

#include <gmock/gmock.h>

#include <glm/gtc/matrix_transform.hpp>

using namespace engine;
using testing::ElementsAre;

class FrameTest : public testing::Test {
protected:
    FrameTest() { quad.AddQuad({}, {}, {}, {}); }

    Item At(float z, const Material& material, int order = 0, int layer = 0) {
        return {.mesh = &quad,
                .material = &material,
                .place = glm::translate(mat4(1), vec3(0, 0, z)),
                .layer = LayerMask(1) << layer,
                .order = order};
    }
    // The z of the quads in the order in which a camera draws them.
    std::vector<float> DrawnBy(size_t pass) {
        std::vector<float> places;
        for (const Batch& batch : frame.passes[pass].batches)
            for (uint32_t i = batch.first; i < batch.first + batch.count; i += 6)
                places.push_back(frame.vertices[frame.indices[i]].position.z);
        return places;
    }

    Mesh quad;
    Material solid{"Lit", Material::opaque}, glass{"Image"}, late{"Image", 3500};
    Frame frame;
};

TEST_F(FrameTest, SortsByQueueThenOrderThenDepth) {
    const std::vector<Item> items{At(1, late),  At(2, glass), At(3, solid),     At(4, glass),
                                  At(5, solid), At(6, late),  At(7, glass, -1), At(8, glass, 1)};
    Compose(std::vector{View()}, items, frame);
    // Solids from front to back, the rest from back to front.
    EXPECT_THAT(DrawnBy(0), ElementsAre(3, 5, 7, 4, 2, 8, 6, 1));
    EXPECT_EQ(frame.passes[0].batches.size(), 3u) << "neighbours of one material are one batch";
}

TEST_F(FrameTest, CamerasDrawTheirLayersInTheirOrder) {
    View notes, stage;
    notes.layers = 1 << 2;
    notes.order = 1;
    stage.layers = allLayers & ~notes.layers;
    const std::vector<Item> items{At(1, glass, 0, 0), At(2, glass, 0, 2), At(3, glass, 0, 5)};
    Compose(std::vector{notes, stage}, items, frame);
    EXPECT_THAT(DrawnBy(0), ElementsAre(3, 1));
    EXPECT_THAT(DrawnBy(1), ElementsAre(2));
}

TEST_F(FrameTest, ColoursBreakNoBatchButOwnValuesDo) {
    std::vector<Item> items{At(3, glass), At(2, glass), At(1, glass)};
    items[1].tint = {255, 0, 0, 128};
    Compose(std::vector{View()}, items, frame);
    EXPECT_EQ(frame.passes[0].batches.size(), 1u);
    EXPECT_EQ(frame.vertices[4].color, (Color32{255, 0, 0, 128}));

    Material own;
    items[1].overrides = &own;
    Compose(std::vector{View()}, items, frame);
    EXPECT_EQ(frame.passes[0].batches.size(), 3u);
}

TEST_F(FrameTest, LightsShineOnTheirLayersAndOnWhatIsNotFarAway) {
    Air air;
    EXPECT_EQ(air.LightingOf(1, {}).colors[0], vec3(1)) << "without any light one shines from above";
    const vec3 down(0, -1, 0), far(10000, 0, 0);
    air.lights = {{{}, down, vec3(.5f), vec3(.1f), allLayers},
                  {{}, down, vec3(.2f), vec3(0), 1 << 2},
                  {far, down, vec3(.7f), vec3(.3f), allLayers}};
    EXPECT_EQ(air.LightingOf(1, {}).colors[1], vec3(0));
    EXPECT_EQ(air.LightingOf(1 << 2, {}).colors[1], vec3(.2f));
    EXPECT_EQ(air.LightingOf(1 << 2, {}).ambient, vec3(.1f));
    EXPECT_EQ(air.LightingOf(1, far).colors[0], vec3(.7f));

    air.fogs = {{.place = far, .end = 100}};  // of a stage that pages show in a picture
    EXPECT_EQ(air.FogOf(far).end, 100);
    EXPECT_GT(air.FogOf({}).start, 1e6f) << "what stands here stays clear";

    const std::vector<Item> items{At(1, solid, 0, 0), At(2, solid, 0, 2), At(3, glass, 0, 0), At(4, glass, 0, 2)};
    Compose(std::vector{View()}, items, frame);
    EXPECT_EQ(frame.passes[0].batches.size(), 3u) << "only solids differ by their lights";
}
