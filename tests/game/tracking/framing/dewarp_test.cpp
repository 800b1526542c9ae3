/*
 * Checks how pixels become viewing rays: y points ahead, and a tilted camera's middle ray gives
 * back its angles.
 */
#include "game/tracking/framing/dewarp.h"

#include <gtest/gtest.h>

using namespace Lumora;

TEST(Dewarp, RaysOfTheCamera) {
    EXPECT_EQ(DewarpUtils::CameraRay({640, 360}, 1280, 720, 90), engine::vec3(0, 1, 0));
    engine::vec3 corner = DewarpUtils::CameraRay({0, 0}, 1280, 720, 90);
    EXPECT_NEAR(corner.x, -1, 1e-6);
    // At 90 degrees half the width equals the distance ahead, so z is 360 / 640.
    EXPECT_NEAR(corner.z, -720.f / 1280, 1e-6);

    // The middle of a picture looks where the camera does.
    engine::vec3 middle = DewarpUtils::CameraRayFromPerspective({640, 360}, 1280, 720, 110, 15, 30.5f, 0);
    EXPECT_NEAR(DewarpUtils::CalculatePitchFromVector(middle), 15, 1e-4);
    // Yaw 30.5 comes back as a whole 30.
    EXPECT_EQ(DewarpUtils::CalculateYawFromVector(middle), 30);
    EXPECT_EQ(DewarpInfo(-6, 0, 110).ToString(), "(-6, 0, 110)");
}
