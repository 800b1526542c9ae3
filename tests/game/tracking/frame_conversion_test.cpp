/*
 * Checks how a raw camera frame is cropped, scaled, flipped and rotated into the smaller frame
 * that detection works on. The expected sizes and rectangles can be worked out by hand from the
 * source size, the wanted shorter edge and the aspect ratio. Where pixels matter, tiny or nearly
 * black images make each one traceable.
 */
#include "game/tracking/frame_conversion.h"

#include <gtest/gtest.h>

#include <opencv2/core.hpp>

#include "game/tracking/camera/frame_loader.h"

using namespace Lumora;

TEST(FrameConversion, SizeOfTheProcessFrame) {
    const float wide = 16.f / 9;
    // 368 * 16 / 9 is 654.2, which becomes 654. Further down, a request of 100 is raised to 144,
    // which gives a width of 256.
    EXPECT_EQ(ComputeProcessFrameSize({1280, 720}, 368, wide), cv::Size(654, 368));
    EXPECT_EQ(ComputeProcessFrameSize({1280, 720}, 256, wide), cv::Size(455, 256));
    EXPECT_EQ(ComputeProcessFrameSize({1280, 720}, 100, wide), cv::Size(256, 144));
    EXPECT_EQ(ComputeProcessFrameSize({1280, 720}, 1000, wide), cv::Size(1280, 720));  // nothing is enlarged
    EXPECT_EQ(ComputeProcessFrameSize({160, 120}, 189, wide), cv::Size(160, 90));
    // In an upright source the 160 becomes the width, and the height follows from the ratio as 90.
    EXPECT_EQ(ComputeProcessFrameSize({720, 1280}, 160, wide), cv::Size(160, 90));
}

TEST(FrameConversion, CutsTheOverrideToTheFrame) {
    cv::Mat raw(720, 1280, CV_8UC4, cv::Scalar(0));
    ConversionSettings settings;
    settings.processFrameShorterEdgeLength = 144;
    ProcessFrame frame;
    // Only 1280 - 1000 = 280 columns and 720 - 600 = 120 rows of it lie inside the frame.
    settings.overrideProcessFrameCrop = {1000, 600, 800, 450};  // left from a larger picture
    ConvertFrame(raw, settings, frame);
    EXPECT_EQ(frame.transformInfo.processFrameCrop, cv::Rect(1000, 600, 280, 120));
    EXPECT_EQ(frame.transformInfo.defaultProcessFrameCrop, cv::Rect(0, 0, 1280, 720));
    // It starts to the right of the last column, so the default crop is used instead.
    settings.overrideProcessFrameCrop = {2000, 0, 100, 100};  // nothing is left of it
    ConvertFrame(raw, settings, frame);
    EXPECT_EQ(frame.transformInfo.processFrameCrop, cv::Rect(0, 0, 1280, 720));
}

TEST(FrameConversion, KeepsWhatIsSmall) {
    ConversionSettings settings;
    settings.processFrameShorterEdgeLength = 189;
    ProcessFrame frame;
    // Sixteen neighbouring columns let the line fall at different places within the process
    // pixels, each about 3.8 raw pixels wide.
    for (int x = 600; x < 616; ++x) {  // an upright line, a pixel wide
        cv::Mat raw(720, 1280, CV_8UC4, cv::Scalar(0));
        raw.col(x).setTo(cv::Scalar::all(255));
        ConvertFrame(raw, settings, frame);
        // Averaging spreads the line to a sum of about 67. Picking single pixels would give 0 or
        // 255, both outside the tolerance.
        EXPECT_NEAR(cv::sum(frame.frame.row(90))[0], 255 * 336 / 1280., 50) << x;
    }
}

TEST(FrameConversion, ShowsTheFramingOfThePlayers) {
    ConversionSettings settings;
    settings.displayCrop = cv::Rect(100, 50, 640, 360);
    settings.flipH = true;
    EXPECT_EQ(GeneratePreviewCrop({1280, 720}, settings), cv::Rect(100, 50, 640, 360));
    settings.flipH = settings.flipV = false;
    // With both flips off the crop is mirrored on both axes: 1280 - 100 - 640 = 540 and 720 - 50 -
    // 360 = 310.
    EXPECT_EQ(GeneratePreviewCrop({1280, 720}, settings), cv::Rect(540, 310, 640, 360));
}

TEST(FrameLoader, FillsTheTargetWhateverTheShape) {
    // The ratio is height to width: 720 / 1.78 is 405, and half of the remaining 875 columns,
    // rounded up, is 438.
    EXPECT_EQ(FrameLoader::AspectFillRoi(1280. / 720, {1280, 720}), cv::Rect(438, 0, 405, 720));
    cv::Mat raw(2, 4, CV_8UC1), out;  // 0 1 2 3 above 4 5 6 7
    for (int i = 0; i < 8; ++i) raw.data[i] = uint8_t(i);
    struct Case {
        int angle;
        cv::Size target;
        int topLeft, topRight;
    };
    // Quarter turns swap the target's sides, so nothing is cut or scaled and the corners stay
    // exact. At 90 the picture turns clockwise, which brings the left column to the top as 4 0.
    for (auto& c : {Case{0, {4, 2}, 0, 3}, Case{90, {2, 4}, 4, 0}, Case{-90, {2, 4}, 3, 7}, Case{180, {4, 2}, 7, 4}}) {
        FrameLoader::EditProcessFrame(raw, out, c.target, false, false, c.angle);
        ASSERT_EQ(out.size(), c.target) << c.angle;
        EXPECT_EQ(out.at<uint8_t>(0, 0), c.topLeft) << c.angle;
        EXPECT_EQ(out.at<uint8_t>(0, out.cols - 1), c.topRight) << c.angle;
    }
}

TEST(FrameLoader, SizesToChooseFrom) {
    FrameProviderConfig config;
    for (engine::vec2 next : {engine::vec2(270, 360), engine::vec2(360, 360), engine::vec2(640, 360)}) {
        config.SetProcessFrameSizeToNext();
        EXPECT_EQ(config.frameSize, next);
    }
}
