#include "game/tracking/camera/fisheye_camera.h"

#include <gtest/gtest.h>

using namespace Lumora;

TEST(FisheyeProjection, LeadsFromTheStraightViewToTheRawPicture) {
    FisheyeProjection view;
    view.fov = 90;
    const auto expectAt = [&](engine::vec2 pixel, engine::vec2 raw) {
        const engine::vec2 found = view.RawPixel(view.RayAt(pixel));
        EXPECT_NEAR(found.x, raw.x, 1);
        EXPECT_NEAR(found.y, raw.y, 1);
    };
    expectAt({960, 360}, {2621, 1520});
    view.pitch = 20;
    expectAt({640, 360}, {2024, 1070});
    view.offsetX = 30, view.offsetY = -100;
    expectAt({640, 360}, {2054, 970});
}
