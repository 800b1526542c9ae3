#include "game/tracking/frame_conversion.h"

#include <gtest/gtest.h>

using namespace Lumora;

TEST(FrameConversion, SizeOfTheProcessFrame) {
    const float wide = 16.f / 9;
    EXPECT_EQ(ComputeProcessFrameSize({1280, 720}, 368, wide), cv::Size(654, 368));
    EXPECT_EQ(ComputeProcessFrameSize({1280, 720}, 256, wide), cv::Size(455, 256));
    EXPECT_EQ(ComputeProcessFrameSize({1280, 720}, 100, wide), cv::Size(256, 144));
    EXPECT_EQ(ComputeProcessFrameSize({1280, 720}, 1000, wide), cv::Size(1280, 720));  // nothing is enlarged
    EXPECT_EQ(ComputeProcessFrameSize({720, 1280}, 160, wide), cv::Size(160, 90));
}

TEST(FrameConversion, CutsTheOverrideToTheFrame) {
    cv::Mat raw(720, 1280, CV_8UC4, cv::Scalar(0));
    ConversionSettings settings;
    settings.processFrameShorterEdgeLength = 144;
    ProcessFrame frame;
    settings.overrideProcessFrameCrop = {1000, 600, 800, 450};  // left from a larger picture
    ConvertFrame(raw, settings, frame);
    EXPECT_EQ(frame.transformInfo.processFrameCrop, cv::Rect(1000, 600, 280, 120));
    EXPECT_EQ(frame.transformInfo.defaultProcessFrameCrop, cv::Rect(0, 0, 1280, 720));
    settings.overrideProcessFrameCrop = {2000, 0, 100, 100};  // nothing is left of it
    ConvertFrame(raw, settings, frame);
    EXPECT_EQ(frame.transformInfo.processFrameCrop, cv::Rect(0, 0, 1280, 720));
}

TEST(FrameConversion, ShowsTheFramingOfThePlayers) {
    ConversionSettings settings;
    settings.displayCrop = cv::Rect(100, 50, 640, 360);
    settings.flipH = true;
    EXPECT_EQ(GeneratePreviewCrop({1280, 720}, settings), cv::Rect(100, 50, 640, 360));
    settings.flipH = settings.flipV = false;
    EXPECT_EQ(GeneratePreviewCrop({1280, 720}, settings), cv::Rect(540, 310, 640, 360));
}
