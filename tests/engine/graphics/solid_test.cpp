#include "engine/graphics/solid.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Solid, IsWhatItsPlanesLeave) {
    Solid solid;
    const std::vector<vec3> cube{{.5f, 0, 0}, {0, .5f, 0}, {0, 0, .5f}};
    std::vector<vec3> edged = cube;
    edged.push_back({.9f, .9f, 0});
    struct Case {
        std::vector<vec3> cuts, breaks;
        size_t sides, corners;  // corners of all sides together
    };
    for (auto& [cuts, breaks, sides, corners] : std::initializer_list<Case>{
             {cube, {}, 6, 24},
             {edged, {}, 10, 48},            // four upright edges are sides now
             {cube, {{1, 1, 1}}, 7, 24 + 6}  // without one corner: a triangle, and three sides with five corners
         }) {
        solid.parts = {{.cuts = cuts, .breaks = breaks}};
        solid.Loaded();
        size_t counted = 0;
        for (auto& side : solid.Sides()) counted += side.corners.size();
        EXPECT_EQ(solid.Sides().size(), sides);
        EXPECT_EQ(counted, corners);
    }
    solid.parts = {{.cuts = {vec3(0)}, .breaks = {}}};
    EXPECT_THROW(solid.Loaded(), std::runtime_error);
}
