/*
 * Checks the helpers that place frame pixels in the world, scale positions by a pose scale and
 * judge whether a moving rectangle has come to rest.
 */
#include "game/tracking/detector_world.h"

#include <gtest/gtest.h>

#include "engine/objects/scene.h"

using namespace Lumora;
using engine::vec2, engine::vec3;

TEST(DetectorWorld, PutsPointsOfTheFrameOnThePicture) {
    engine::Node picture;
    picture.position = {100, 50, 7};
    picture.size = {640, 360};
    using namespace DetectorGameWorldUtils;
    // Frame y runs down and world y runs up, so the frame's origin lands half of 640 to the left
    // and half of 360 above the picture's centre.
    EXPECT_EQ(VideoFrameSpaceToWorldSpace(picture, {0, 0}, {1280, 720}), vec3(100 - 320, 50 + 180, 7));
    EXPECT_EQ(VideoFrameSpaceToWorldSpace(picture, {640, 360}, {1280, 720}), vec3(100, 50, 7));
    // 1280 pixels cover 640 units, so a depth of 72 becomes 36, and the last argument is added on
    // top.
    EXPECT_EQ(VideoFrameSpaceToWorldSpace3d(picture, {640, 360, 72}, {1280, 720}, 1), vec3(100, 50, 7 + 36 + 1));
}

TEST(DetectorWorld, ScalesPositionsByThePose) {
    using enum PoseScaleHandling;
    EXPECT_EQ(PoseScaleHandlingMethods::Apply(ScalePositionDirectly, 2, {3, 4}), vec2(6, 8));
    EXPECT_EQ(PoseScaleHandlingMethods::Apply(ScalePositionInversely, 2, {6, 8}), vec2(3, 4));
    // A zero scale leaves the position as it is instead of dividing by it.
    EXPECT_EQ(PoseScaleHandlingMethods::Apply(ScalePositionInversely, 0, {6, 8}), vec2(6, 8));
}

TEST(DetectorWorld, ARectangleIsStableAfterItHasRested) {
    StableRectDetector detector(0.2f, 0.8f, 0.2f, 0.2f, 0.8f, 0.9f);
    auto moveFor = [&](float seconds, float speed) {
        // Static, so that each call goes on from where the rectangle last stood.
        static float x = 0;
        bool isStable = false;
        for (float t = 0; t < seconds; t += 0.02f) {
            x += speed * 0.02f;
            isStable = detector.Update({{x, 0}, {x + 100, 100}}, 0.02f);
        }
        return isStable;
    };
    EXPECT_FALSE(moveFor(0.9f, 0));  // too early to tell
    EXPECT_TRUE(moveFor(1, 0));
    EXPECT_FALSE(moveFor(2, 200));
    EXPECT_TRUE(moveFor(4, 0));
    detector.Reset();
    EXPECT_FALSE(detector.Value());
    EXPECT_FALSE(moveFor(0.5f, 0));
}
