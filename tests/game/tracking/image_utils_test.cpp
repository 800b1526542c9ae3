/*
 * Checks small helpers for pictures, rectangles, mirrored scales and text entry. The picture tests
 * work on plain matrices, while the last one needs a world because the answer depends on the
 * globally selected node.
 */
#include "game/tracking/image_utils.h"

#include <gtest/gtest.h>

#include <opencv2/core.hpp>

#include "engine/base/log.h"
#include "engine/ui/pointer.h"
#include "engine/ui/text_field.h"

using namespace Lumora;

TEST(ImageUtils, CutsARegionAndPadsWhatLiesOutside) {
    cv::Mat frame(100, 100, CV_8UC4);
    // Values start at 1, so no pixel of the frame can pass for the black padding.
    cv::randu(frame, 1, 255);
    // Ten rows and ten columns lie outside; the other 40x40 pixels come from the frame's corner.
    cv::Mat cut = BasicUtils::GetRoiWithPadding(frame, {-10, -10, 50, 50});
    ASSERT_EQ(cut.size(), cv::Size(50, 50));
    EXPECT_EQ(cv::norm(cut(cv::Rect(10, 10, 40, 40)), frame(cv::Rect(0, 0, 40, 40))), 0);
    EXPECT_EQ(cv::norm(cut.rowRange(0, 10)), 0);
    EXPECT_EQ(cv::norm(cut.colRange(0, 10)), 0);
    // A region that fits shares the frame's memory, so writing to it changes the frame.
    EXPECT_EQ(BasicUtils::GetRoiWithPadding(frame, {0, 0, 100, 100}).data, frame.data);
    EXPECT_EQ(cv::norm(BasicUtils::GetRoiWithPadding(frame, {200, 0, 5, 5})), 0);
}

TEST(ImageUtils, Geometry) {
    EXPECT_EQ(BasicUtils::GetMaximalCenteredSquare(cv::Mat(480, 640, CV_8U)), cv::Rect(80, 0, 480, 480));
    EXPECT_EQ(BasicUtils::GetMaximalCenteredSquare(cv::Mat(640, 480, CV_8U)), cv::Rect(0, 80, 480, 480));
    EXPECT_EQ(OpenCVUtils::Join({0, 0, 10, 10}, {15, -5}), cv::Rect2d(0, -5, 15, 15));
    EXPECT_EQ(BasicUtils::GetDebugColor(19), Colors::whiteColor);
    // The flags alone decide the signs: -3 becomes 3 because y is not mirrored.
    EXPECT_EQ(SceneObjectUtils::LocalScaleForMirrorAdvanced({2, -3, 4}, true, false), engine::vec3(-2, 3, 4));
}

TEST(UiUtils, KnowsWhetherThePlayerIsTyping) {
    engine::LogCapture log;  // the field has no text to show
    engine::FrameLoop loop;
    engine::World world(loop);
    engine::Node &field = world.Root().AddChild("name"), &button = world.Root().AddChild("button");
    field.Add<engine::TextField>();
    EXPECT_FALSE(UiUtils::IsEnteringText());
    engine::SelectNode(&field);
    EXPECT_TRUE(UiUtils::IsEnteringText());
    engine::SelectNode(&button);
    EXPECT_FALSE(UiUtils::IsEnteringText());
    // The selection outlives the test, the node does not.
    engine::SelectNode(nullptr);
}
