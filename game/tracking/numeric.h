// The small arithmetic that trackers, filters and controllers share, and the pairing of tracks with detections.
#pragma once
#include <opencv2/core/types.hpp>

#include "engine/objects/geometry.h"

namespace Lumora {

// A point of the body, told as a share of one body-pose node.
struct NodeIndexWithRatio {
    int nodeIndex = 0;
    float ratio = 0;
    void Fields(engine::FieldList& f) { FIELDS(f, nodeIndex, ratio); }
};

namespace BasicUtils {

double NowMs();  // steady milliseconds: only differences mean something; any thread
double Gaussian(double value, double sigma);
float Sigmoid(float x);
double Average(std::span<const double> values);   // 0 when there are none
double Variance(std::span<const double> values);  // of a sample; 0 for fewer than two values
double InterpolateNumbers(double a, double b, double ratio);
cv::Point2d InterpolatePoints(cv::Point2d a, cv::Point2d b, double ratio);
void UpdateMinMaxCoordinateValues(cv::Point2d point, double& minX, double& maxX, double& minY, double& maxY);
std::string ToString(double value, int digit);  // with so many decimals
std::string ToString(engine::vec2, int digit);  // "(0.00, -0.97)"
std::string ToString(const engine::vec3&, int digit);
double AngleBetween(const engine::vec3&, const engine::vec3&);  // radians, unsigned

template <class T>
std::map<int, T> ToDictionary(const std::vector<T>& list) {
    std::map<int, T> byIndex;
    for (const T& item : list) byIndex.emplace_hint(byIndex.end(), int(byIndex.size()), item);
    return byIndex;
}

}  // namespace BasicUtils

namespace MathUtils {

inline float Remap(float x, float a, float b, float c, float d) {
    return (x - a) / (b - a) * (d - c) + c;
}
inline double Clamp(double value, double min, double max) {
    return std::min(std::max(value, min), max);
}
// What is left of a distance after `deltaTime` seconds when `rate` of it is covered in every sixtieth of a second.
float LerpRate(float rate, float deltaTime);
float Lerp(float value, float target, float rate, float deltaTime);

}  // namespace MathUtils

namespace RectExtension {

float IntersectionOverUnion(const cv::Rect&, const cv::Rect&);  // 0 when either is empty
float IntersectionOverUnion(const engine::Rect&, const engine::Rect&);
engine::Rect GetBoundingBox(std::span<const engine::vec2>);
engine::Rect GetBoundingBox(std::span<const engine::vec3>);

}  // namespace RectExtension

struct TrackingLink {
    int index1, index2;
    double score;  // higher is better
};
struct MatchResult {
    bool matched;
    double matchScore;
};

namespace TrackingUtils {

// Pairs greedily: the best link always stays, also where giving it up would allow two others.
std::map<int, int> GetMatchFromLinks(std::vector<TrackingLink>& links);

// Pairs the items of two maps with int keys. `score` answers a MatchResult for one item of each.
template <class Sample1, class Sample2, class Score>
std::map<int, int> GetMatch(const Sample1& sample1, const Sample2& sample2, Score score) {
    std::vector<TrackingLink> links;
    for (auto& [key1, item1] : sample1)
        for (auto& [key2, item2] : sample2)
            if (MatchResult r = score(item1, item2); r.matched) links.push_back({key1, key2, r.matchScore});
    return GetMatchFromLinks(links);
}

}  // namespace TrackingUtils
}  // namespace Lumora
