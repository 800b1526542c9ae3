#include "game/tracking/numeric.h"

#include <gtest/gtest.h>

#include "game/tracking/motion/easing.h"

using namespace Lumora;

TEST(Numeric, MatchesTheBestScoreFirstEvenIfThatLeavesOneAlone) {
    std::map<int, char> tracks{{1, 'a'}, {2, 'b'}}, detections{{10, 'x'}, {20, 'y'}};
    auto score = [](char track, char detection) {
        if (track == 'a') return MatchResult{true, detection == 'x' ? 0.9 : 0.8};
        return MatchResult{detection == 'x', detection == 'x' ? 0.85 : 1.0};  // b never goes with y
    };
    EXPECT_EQ(TrackingUtils::GetMatch(tracks, detections, score), (std::map<int, int>{{1, 10}}));
    EXPECT_TRUE(TrackingUtils::GetMatch(tracks, std::map<int, char>{}, score).empty());
}

TEST(Numeric, ApproachesATargetAlikeAtEveryFrameRate) {
    EXPECT_FLOAT_EQ(MathUtils::Lerp(0, 10, 0.5f, 1.f / 60), 5);
    EXPECT_FLOAT_EQ(MathUtils::Lerp(0, 10, 0.5f, 2.f / 60), 7.5f);
    EXPECT_EQ(MathUtils::Lerp(0, 10, 1, 0), 0);
    EXPECT_EQ(MathUtils::Lerp(0, 10, 1, 0.01f), 10);
    EXPECT_EQ(MathUtils::Lerp(0, 10, -1, 0.01f), 0);
}

TEST(Numeric, Statistics) {
    EXPECT_EQ(BasicUtils::Variance(std::vector{2.0, 4.0}), 2);
    EXPECT_EQ(BasicUtils::Variance(std::vector{5.0}), 0);
    EXPECT_EQ(BasicUtils::Average({}), 0);
    EXPECT_EQ(BasicUtils::ToString(3.14159, 2), "3.14");
}

TEST(Numeric, OverlapOfRectangles) {
    auto rect = [](float x, float y, float w, float h) { return engine::Rect{{x, y}, {x + w, y + h}}; };
    using RectExtension::IntersectionOverUnion;
    EXPECT_FLOAT_EQ(IntersectionOverUnion(rect(0, 0, 2, 2), rect(1, 1, 2, 2)), 1.f / 7);
    EXPECT_EQ(IntersectionOverUnion(rect(0, 0, 0, 2), rect(0, 0, 2, 2)), 0);
    EXPECT_EQ(IntersectionOverUnion(rect(2, 2, -2, -2), rect(0, 0, 2, 2)), 1);
    EXPECT_EQ(IntersectionOverUnion(cv::Rect(0, 0, 4, 4), cv::Rect(0, 0, 4, 4)), 1);
    EXPECT_EQ(IntersectionOverUnion(cv::Rect(0, 0, 4, 4), cv::Rect(9, 0, 4, 4)), 0);
}

TEST(Easing, EveryCurveEndsWhereItShould) {
    using namespace EasingCurveMethods;
    for (int i = 0; i <= int(EasingCurve::AlmostIdentity); ++i) {
        auto curve = EasingCurve(i);
        bool swings = curve == EasingCurve::EaseInBounce || curve == EasingCurve::EaseOutBounce ||
                      curve == EasingCurve::EaseInOutBounce;  // these miss their ends by a hair
        bool backwards = curve == EasingCurve::AntiLinearTween;
        EXPECT_NEAR(GetEasingFunc(curve)(0), backwards, swings ? 1e-3 : 1e-6) << i;
        EXPECT_NEAR(GetEasingFunc(curve)(1), !backwards, swings ? 1e-3 : 1e-6) << i;
    }
    EXPECT_EQ(GetEasingFunc(EasingCurve::EaseOutCubic)(0.5f), 0.875f);
    EXPECT_EQ(GetEasingFunc(EasingCurve::EaseInOutQuadratic)(0.25f), 0.125f);
    EXPECT_NEAR(GetEasingFunc(EasingCurve::EaseInBounce)(1), 1.000488, 1e-5);
    EXPECT_NEAR(Tween(EasingCurve::EaseOutCubic, 0.5f, 0, 2, 0, 10), 5.78125, 1e-5);
    EXPECT_THROW(GetEasingFunc(EasingCurve(33)), std::out_of_range);
}

TEST(Easing, AChosenCurveLeadsFromStartToEnd) {
    ZuziviCurve curve;
    EXPECT_FLOAT_EQ(curve.Remap(0.5f, 0, 2, 0.f, 10.f), 5.78125f);
    curve.curveType = MotionNodeCurveType::KeyframeCurve;
    curve.keyframeCurve = {{0, 0, 2.f, 2.f}, {1, 2, 2.f, 2.f}};
    EXPECT_EQ(curve.Remap(0.5f, 0, 1, engine::vec2(1, 2), engine::vec2(3, 2)), engine::vec2(3, 2));
    curve.curveType = MotionNodeCurveType::None;
    EXPECT_EQ(curve.Remap(0.5f, 0, 1, 0.f, 10.f), 10);
}
