#include "game/tracking/object_detection.h"

#include <gtest/gtest.h>

using namespace Lumora;

namespace {

struct Decoding : testing::Test {
    SSDDecoder decoder{.imageSize = {100, 100},
                       .classLabels = {"ball", "shoe"},
                       .scales = {0.2, 0.4},
                       .aspectRatios = {1, 2, 0.5},
                       .twoBoxesForAR1 = true,
                       .variances = {0.1, 0.1, 0.2, 0.2},
                       .confidenceThreshold = 0.5,
                       .iouThreshold = 0.5};
    // Two cells beside each other, two below each other; four boxes in each.
    cv::Mat confidences = cv::Mat::zeros(2, 8, CV_32FC1), classes = cv::Mat::zeros(2, 8, CV_32FC2),
            boxes = cv::Mat::zeros(2, 8, CV_32FC4);
};

void ExpectNear(const cv::Rect2d& rect, const cv::Rect2d& expected) {
    EXPECT_NEAR(rect.x, expected.x, 1e-3);
    EXPECT_NEAR(rect.y, expected.y, 1e-3);
    EXPECT_NEAR(rect.width, expected.width, 1e-3);
    EXPECT_NEAR(rect.height, expected.height, 1e-3);
}

ObjectDetectionResult Balls(std::initializer_list<cv::Rect2d> rects) {
    ObjectDetectionResult result;
    for (const cv::Rect2d& rect : rects) result.detections.push_back({rect, 1});
    return result;
}

}  // namespace

TEST_F(Decoding, BoxesOfANetwork) {
    confidences.at<float>(0, 6) = 0.9f;
    classes.at<cv::Vec2f>(0, 6) = {0.3f, 0.3f};
    boxes.at<cv::Vec4f>(0, 6) = {0.5f, -0.5f, 0, 0.5f};
    confidences.at<float>(0, 4) = 0.4f;  // too unsure
    auto predictions = decoder.Decode({confidences, classes, boxes});
    ASSERT_EQ(predictions.size(), 1u);
    ExpectNear(predictions[0].rect, {62.272, 16.478, 28.284, 15.629});
    EXPECT_EQ(predictions[0].clazz, "ball");
    decoder.classBiases = {0, 0.1};
    EXPECT_EQ(decoder.Decode({confidences, classes, boxes})[0].clazz, "shoe");

    boxes.at<cv::Vec4f>(0, 6)[0] = -35;  // its left edge is outside
    EXPECT_TRUE(decoder.Decode({confidences, classes, boxes}).empty());
    EXPECT_TRUE(decoder.Decode({}).empty());
}

TEST_F(Decoding, NamesMapsOfOtherSizes) {
    auto problem = [&](const std::vector<cv::Mat>& maps) -> std::string {
        try {
            decoder.Decode(maps);
        } catch (const std::invalid_argument& error) {
            return error.what();
        }
        return "";
    };
    EXPECT_EQ(problem({confidences, classes, boxes.colRange(0, 7)}),
              "the box map: 7x2 with 4 channels, 8x2 with 4 are wanted");
    decoder.scales.pop_back();
    EXPECT_EQ(problem({confidences, classes, boxes}), "scales: there are 1, and number 2 is needed");
}

TEST(ObjectFlows, OfTwoBoxesOfOneObjectTheBetterOneStays) {
    std::vector<SSDPrediction> predictions{
        {"", 0.5, {0, 0, 10, 10}}, {"", 0.9, {0, 0, 10, 6}}, {"", 0.8, {20, 0, 9, 9}}};
    EXPECT_EQ(SSDDecoder::GreedyNonMaxSuppression(predictions, 0.6).size(), 3u);  // exactly as much
    auto kept = SSDDecoder::GreedyNonMaxSuppression(predictions, 0.5);
    ASSERT_EQ(kept.size(), 2u);
    EXPECT_EQ(kept[0].score, 0.9);
}

TEST(ObjectFlows, FollowObjectsThroughTime) {
    std::map<int, ObjectFlow> flows;
    int created = 0;
    double time = 0;
    auto update = [&](const ObjectDetectionResult& result) {
        ObjectTrackingUtils::UpdateObjectFlow(flows, result, created, time += 0.1);
    };
    for (int i = 0; i < 10; ++i) update(Balls({{80, i % 2 * 40., 10, 10}, {20, 0, 10, 10}}));
    EXPECT_EQ(created, 2);
    const ObjectFlow& moving = flows.at(0);
    EXPECT_NEAR(moving.RecentAvgMoveRate(), 2, 1e-6);
    EXPECT_NEAR(std::abs(moving.GetLatestItem()->yChangeRatio), 4, 1e-6);
    EXPECT_EQ(flows.at(1).ItemCount(), 10);

    update(Balls({{20, 0, 20, 20}}));  // twice as wide: something else
    EXPECT_EQ(created, 3);
    time += 0.5;
    update({});
    EXPECT_TRUE(flows.empty());
}
