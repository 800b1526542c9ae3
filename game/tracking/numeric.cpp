/*
 * Holds stateless arithmetic for numbers, points and boxes, and the greedy pairing of links. Apart
 * from the clock reading, results depend on the arguments alone. Two functions change what the
 * caller passes in: UpdateMinMaxCoordinateValues widens the given limits, and GetMatchFromLinks
 * sorts the given links.
 */
#include "game/tracking/numeric.h"

#include <cstdio>
#include <glm/geometric.hpp>
#include <limits>
#include <numeric>
#include <set>

#include "engine/base/clock.h"

namespace Lumora {

double BasicUtils::NowMs() {
    return engine::CurrentClock().SteadySeconds() * 1000;
}

double BasicUtils::Gaussian(double value, double sigma) {
    // The small addend lets sigma be 0: a value of 0 then still gives 1, and others drop to
    // practically 0. The peak is 1, so this is a score, not a density.
    double distance = value / (sigma + 1e-9);
    return std::exp(-0.5 * distance * distance);
}

float BasicUtils::Sigmoid(float x) {
    return 1 / (1 + std::exp(-x));
}

double BasicUtils::Average(std::span<const double> values) {
    return values.empty() ? 0 : std::accumulate(values.begin(), values.end(), 0.0) / double(values.size());
}

double BasicUtils::Variance(std::span<const double> values) {
    if (values.size() < 2) return 0;
    double mean = Average(values), sum = 0;
    for (double value : values) sum += (value - mean) * (value - mean);
    // Dividing by one less than the count is why two values are the minimum: 1 and 3 have the mean
    // 2, squares adding up to 2, and the variance 2.
    return sum / double(values.size() - 1);
}

double BasicUtils::InterpolateNumbers(double a, double b, double ratio) {
    return b * ratio + (1 - ratio) * a;
}

cv::Point2d BasicUtils::InterpolatePoints(cv::Point2d a, cv::Point2d b, double ratio) {
    return {InterpolateNumbers(a.x, b.x, ratio), InterpolateNumbers(a.y, b.y, ratio)};
}

void BasicUtils::UpdateMinMaxCoordinateValues(cv::Point2d point, double& minX, double& maxX, double& minY,
                                              double& maxY) {
    minX = std::min(minX, point.x), maxX = std::max(maxX, point.x);
    minY = std::min(minY, point.y), maxY = std::max(maxY, point.y);
}

std::string BasicUtils::ToString(double value, int digit) {
    // The first call only measures, without the closing zero; the second writes that zero over the
    // string's own terminator, hence size() + 1.
    std::string text(size_t(std::snprintf(nullptr, 0, "%.*f", digit, value)), '\0');
    std::snprintf(text.data(), text.size() + 1, "%.*f", digit, value);
    return text;
}

std::string BasicUtils::ToString(engine::vec2 v, int digit) {
    return "(" + ToString(v.x, digit) + ", " + ToString(v.y, digit) + ")";
}

std::string BasicUtils::ToString(const engine::vec3& v, int digit) {
    return "(" + ToString(v.x, digit) + ", " + ToString(v.y, digit) + ", " + ToString(v.z, digit) + ")";
}

double BasicUtils::AngleBetween(const engine::vec3& a, const engine::vec3& b) {
    return std::acos(glm::dot(a, b) / (glm::length(a) * glm::length(b)));
}

float MathUtils::LerpRate(float rate, float deltaTime) {
    // This is (1 - rate) to the power of 60 * deltaTime, so the frame rate doesn't matter: at rate
    // 0.5, a step of 1/30 s leaves 0.25, like two steps of 1/60 s.
    return std::exp2(std::log2(1 - std::clamp(rate, 0.f, 1.f)) * 60 * deltaTime);
}

float MathUtils::Lerp(float value, float target, float rate, float deltaTime) {
    // At rate 1 the logarithm is minus infinity, and times 0 that would be NaN.
    if (deltaTime == 0) return value;
    return target + (value - target) * std::clamp(LerpRate(rate, deltaTime), 0.f, 1.f);
}

float RectExtension::IntersectionOverUnion(const cv::Rect& a, const cv::Rect& b) {
    const float common = float((a & b).area());
    return common > 0 ? common / (float(a.area()) + float(b.area()) - common) : 0;
}

float RectExtension::IntersectionOverUnion(const engine::Rect& a, const engine::Rect& b) {
    // A negative width or height counts as its mirror image.
    engine::vec2 minA = glm::min(a.min, a.max), maxA = glm::max(a.min, a.max);
    engine::vec2 minB = glm::min(b.min, b.max), maxB = glm::max(b.min, b.max);
    auto area = [](engine::vec2 size) { return size.x * size.y; };
    float areaA = area(maxA - minA), areaB = area(maxB - minB);
    if (areaA <= 0 || areaB <= 0) return 0;
    // Without the floor of 0, boxes apart on both axes would have two negative sides, whose
    // product looks like a real overlap: -1 by -2 gives 2.
    float common = area(glm::max(glm::min(maxA, maxB) - glm::max(minA, minB), engine::vec2(0)));
    return common / (areaA + areaB - common);
}

namespace {
template <class Point>
engine::Rect BoundingBox(std::span<const Point> points) {
    // Starts inside out, so the first point sets both corners. Without points it stays so, with
    // min above max.
    constexpr float most = std::numeric_limits<float>::max();
    engine::Rect box{engine::vec2(most), engine::vec2(-most)};
    for (const Point& point : points) {
        box.min = glm::min(box.min, engine::vec2(point));
        box.max = glm::max(box.max, engine::vec2(point));
    }
    return box;
}
}  // namespace

engine::Rect RectExtension::GetBoundingBox(std::span<const engine::vec2> points) {
    return BoundingBox(points);
}
engine::Rect RectExtension::GetBoundingBox(std::span<const engine::vec3> points) {
    return BoundingBox(points);
}

std::map<int, int> TrackingUtils::GetMatchFromLinks(std::vector<TrackingLink>& links) {
    std::sort(links.begin(), links.end(), [](auto& a, auto& b) { return a.score > b.score; });
    std::map<int, int> match;
    std::set<int> taken;
    // The order of the two tests matters: index2 is taken only once index1 is known to be free.
    // With links 1-1 (0.9), 1-2 (0.8) and 2-2 (0.7), the second is refused without using up 2, so
    // the third still pairs.
    for (const TrackingLink& link : links)
        if (!match.contains(link.index1) && taken.insert(link.index2).second) match[link.index1] = link.index2;
    return match;
}

}  // namespace Lumora
