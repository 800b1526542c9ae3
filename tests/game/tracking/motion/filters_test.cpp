/*
 * Checks the filters that steady noisy tracking data, and the smoothed values built for booleans,
 * numbers, angles and rectangles. They keep state between calls, so the order of the samples is
 * part of each expectation; the first sample usually passes unchanged because there is nothing yet
 * to blend it with.
 */
#include "game/tracking/motion/filters.h"

#include <gtest/gtest.h>

#include "game/tracking/motion/kalman_filter.h"
#include "game/tracking/motion/smoothed_values.h"

using namespace Lumora;

TEST(Filters, OneEuroFollowsFastMovesAtOnce) {
    // The second argument of Filter is a time stamp, not a step: the samples are 0.1 seconds
    // apart.
    OneEuroFilter filter(*OneEuroFilterExtension::GetSettings(OneEuroFilter::Preset::Default));
    EXPECT_EQ(filter.Filter(0, 0.f), 0);
    EXPECT_NEAR(filter.Filter(10, 0.1f), 9.88885, 1e-4);
    EXPECT_NEAR(filter.Filter(10, 0.2f), 9.99846, 1e-4);
    EXPECT_NEAR(filter.Filter(12, 0.3f), 11.9736, 1e-4);
    // Custom has no settings of its own, so the result must be tested before it is dereferenced.
    EXPECT_FALSE(OneEuroFilterExtension::GetSettings(OneEuroFilter::Preset::Custom));
}

TEST(Filters, AnswersForAShortSignal) {
    struct Case {
        const char* name;
        std::unique_ptr<IFilter> filter;
        std::vector<float> samples, answers;
    };
    // Appended one by one, since a unique_ptr cannot be copied out of an initializer list. With a
    // weight of 0.5, "lowpass" gives (1 + 5) / 2 = 3 and (3 + 9) / 2 = 6, whereas "predict"
    // answers with the state before the sample is blended in, hence 1 and 3. The average grows
    // until it has three samples, then drops the oldest: (6 + 9 + 12) / 3 = 9.
    std::vector<Case> cases;
    cases.push_back({"predict", std::make_unique<SingleExponentialFilter>(0.5f), {1, 5, 9}, {1, 1, 3}});
    cases.push_back({"lowpass", std::make_unique<SingleExponentialFilter>(0.5f, "lowpass"), {1, 5, 9}, {1, 3, 6}});
    cases.push_back({"double", std::make_unique<DoubleExponentialFilter>(), {4, 4, 5}, {4, 4, 4.01f}});
    cases.push_back({"desp", std::make_unique<DespFilter>(0.5f), {2, 2, 4}, {2, 2, 4}});
    cases.push_back({"average", std::make_unique<MovingAverageFilter>(3), {3, 6, 9, 12}, {3, 4.5f, 6, 9}});
    for (auto& c : cases)
        for (size_t i = 0; i < c.samples.size(); ++i)
            EXPECT_NEAR(c.filter->Filter(c.samples[i]), c.answers[i], 1e-5) << c.name << ", sample " << i;
}

TEST(Filters, KalmanFindsTheLineBehindTheNoise) {
    KalmanFilter2D filter;
    EXPECT_EQ(filter.PositionWithKalmanFilter(3, 4), cv::Point2d(3, 4));
    cv::Point2d point;
    // x rises by 1 with each call while y jumps between 5 and 3, so the line behind it is y = 4.
    for (int i = 1; i <= 300; ++i) point = filter.PositionWithKalmanFilter(3 + float(i), 4 + (i % 2 ? 1.f : -1.f));
    EXPECT_NEAR(point.x, 303, 0.1);
    EXPECT_NEAR(point.y, 4, 0.5);
    // 301 points went in; the trajectory is capped.
    EXPECT_EQ(filter.estimatedTrajectoryPoints.size(), 256u);
}

TEST(SmoothedValues, ABoolSwitchesOnlyAfterItHeld) {
    // The level climbs to 0.25 and 0.95, falls to 0.85 and then stops at 1 instead of 1.35, which
    // switches the value on. Falling back to 0.5 does not switch it off, so a value hovering in
    // between cannot flicker.
    SmoothBool value(1, 1, 1);
    EXPECT_FALSE(value.Update(true, 0.25f));
    EXPECT_EQ(value.State().Get().floatValue, 0.25f);
    EXPECT_FALSE(value.Update(true, 0.7f));
    EXPECT_FALSE(value.Update(false, 0.1f));
    EXPECT_TRUE(value.Update(true, 0.5f));
    EXPECT_EQ(value.State().Get().floatValue, 1);
    EXPECT_TRUE(value.Update(false, 0.5f));
}

TEST(SmoothedValues, ANumberGlidesToItsTargetAndNeverPastIt) {
    SmoothDampFloat value(0.2f);
    EXPECT_EQ(value.Update(5, {}, 0.1f), 5);  // the first one jumps
    float before = 5;
    for (int i = 0; i < 60; ++i) {
        float now = value.Update(8, {}, 1.f / 60);
        EXPECT_GE(now, before);
        EXPECT_LE(now, 8);
        before = now;
    }
    EXPECT_NEAR(before, 8, 0.01);
    // Empties the state; without a target either, the answer is 0.
    value.Set({});
    EXPECT_EQ(value.Update({}, {}, 0.1f), 0);
}

TEST(SmoothedValues, AnAngleGoesTheShortWay) {
    SmoothDampAngle angle(0.1f, std::numeric_limits<float>::infinity(), 350);
    for (int i = 0; i < 100; ++i) angle.Update(10, {}, 0.02f);
    // From 350 the short way to 10 is 20 degrees forward. The state is not wrapped, so it ends at
    // 370.
    EXPECT_NEAR(*angle.State().Get().current, 370, 0.01);
}

TEST(SmoothedValues, ARectangleKeepsCentreAndSizeApart) {
    SmoothDampRect smooth(0.5f, std::numeric_limits<float>::infinity(), engine::Rect{{0, 0}, {10, 10}});
    // Rectangles are given by two corners: the centre goes from 5 towards 20 and the size from 10
    // towards 20.
    engine::Rect rect = smooth.Update(engine::Rect{{10, 10}, {30, 30}}, {}, 0.3f);
    EXPECT_GT(rect.Center().x, 5);
    EXPECT_LT(rect.Center().x, 20);
    EXPECT_GT(rect.Size().y, 10);
    EXPECT_LT(rect.Size().y, 20);
}
