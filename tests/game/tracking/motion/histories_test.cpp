/*
 * Checks the time-windowed histories behind the motion code. Samples carry their own time, and
 * UpdateCurrentFrameTime moves the window and drops what has become too old, so results depend on
 * calling it after adding. The signal variant adds statistics over a recent part and a plot.
 */
#include "game/tracking/motion/histories.h"

#include <gtest/gtest.h>

#include <opencv2/core.hpp>

#include "game/tracking/motion/signal_history.h"

using namespace Lumora;

TEST(Histories, KeepWhatIsNewAndInTheWindow) {
    History<int> history(2);
    EXPECT_TRUE(history.Add(1, 7.999));
    EXPECT_TRUE(history.Add(2, 8));
    EXPECT_FALSE(history.Add(3, 8));  // not newer
    EXPECT_FALSE(history.Add(4, 7));
    EXPECT_EQ(history.ItemsFromNewToOld().size(), 2u);
    // The window includes its edge: 10 - 2 = 8 stays, 7.999 goes.
    history.UpdateCurrentFrameTime(10);
    ASSERT_EQ(history.ItemsFromNewToOld().size(), 1u);
    EXPECT_EQ(history.ItemsFromNewToOld()[0].item, 2);
    EXPECT_EQ(history.TimeSpan(), 0);
    history.Add(5, 9.25);
    EXPECT_EQ(history.TimeSpan(), 1.25);
}

TEST(Histories, OneBadNumberLeavesNoTrace) {
    FloatHistory history(1);
    history.Add(1.5f, 1);
    history.Add(NAN, 1.5);
    history.Add(2.5f, 2);
    history.UpdateCurrentFrameTime(2);
    EXPECT_TRUE(std::isnan(history.Average()));
    history.Add(3.5f, 2.6);
    // The window now begins at 1.6, so the NaN from 1.5 drops out and (2.5 + 3.5) / 2 = 3 is left.
    // Subtracting it from a running sum would not do, as NaN - NaN is still NaN.
    history.UpdateCurrentFrameTime(2.6);
    EXPECT_EQ(history.Average(), 3);
    history.UpdateCurrentFrameTime(9);
    EXPECT_EQ(history.Sum(), 0);
    // An empty history averages to 0, not to 0 / 0.
    EXPECT_EQ(history.Average(), 0);
}

TEST(Histories, SignalStatisticsOfTheNewestPart) {
    SignalHistory signal;
    EXPECT_TRUE(std::isnan(signal.MaxValue()));
    signal.AddNewVal(3, 1);
    signal.AddNewVal(NAN, 2);
    signal.AddNewVal(1, 3);
    signal.UpdateCurrentFrameTime(3);
    // The NaN in between is passed over; the sum below reaches back just half a second and finds
    // the 1 alone.
    EXPECT_EQ(signal.MaxValue(), 3);
    EXPECT_EQ(signal.SumValue(0.5), 1);
    signal.AddNewVal(5, 3.5);
    EXPECT_FALSE(signal.GetCurrentValDiff().valid);  // not yet the current frame
    signal.UpdateCurrentFrameTime(3.5);
    EXPECT_EQ(signal.GetCurrentValDiff().difference, 4);
    EXPECT_EQ(signal.GetCurrentValDiff().previousFrameTime, 3);
}

TEST(Histories, SignalPlotRunsFromTheNewestValueAtTheLeft) {
    SignalHistory signal(2);
    signal.AddNewVal(0, 0);
    signal.AddNewVal(100, 1);  // far above: stays at the upper edge
    signal.UpdateCurrentFrameTime(1);
    cv::Mat frame(40, 100, CV_8UC4, cv::Scalar(200, 200, 200, 255));
    // The window of 2 seconds takes 80 pixels, so a sample one second old lies at column 10 + 40 =
    // 50. Pixels are read as (row, column), the reverse of the rectangle's order.
    signal.DrawOnImage(frame, {10, 10, 80, 20}, 2, 0, {255, 0, 0, 255});
    EXPECT_EQ(frame.at<cv::Vec4b>(10, 10), cv::Vec4b(255, 0, 0, 255));
    EXPECT_EQ(frame.at<cv::Vec4b>(20, 50), cv::Vec4b(255, 0, 0, 255));  // one second is half the window
    EXPECT_EQ(frame.at<cv::Vec4b>(25, 70)[0], 100);                     // dimmed
    EXPECT_EQ(frame.at<cv::Vec4b>(5, 5)[0], 200);
}

TEST(Histories, LastNumbers) {
    AccumulativeNumber last(3), all;
    for (double number : {1, 2, 3, 4}) last.Add(number), all.Add(number);
    EXPECT_EQ(last.Average(), 3);
    // 2, 3 and 4 remain. Their deviation is 1 with a division by n - 1; dividing by n would give
    // 0.82.
    EXPECT_EQ(last.StdDev(), 1);
    EXPECT_EQ(all.Count(), 4);
}
