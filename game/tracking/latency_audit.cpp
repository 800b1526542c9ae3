/*
 * Averages a square in the middle of a picture by summing each channel and dividing by the
 * square's area; integer division drops the fraction.
 */
#include "game/tracking/latency_audit.h"

#include <opencv2/core.hpp>

namespace Lumora {

static cv::Scalar SumOfMiddle(const cv::Mat& picture, int length) {
    const cv::Rect middle((picture.cols - length) / 2, (picture.rows - length) / 2, length, length);
    // Pixels beyond the picture's edge add nothing, yet callers divide by the full length *
    // length.
    const cv::Rect inside = middle & cv::Rect({}, picture.size());
    return inside.empty() ? cv::Scalar() : cv::sum(picture(inside));
}

int AuditUtils::CalculateAverageDifference(const cv::Mat& picture, int length) {
    const cv::Scalar sums = SumOfMiddle(picture, length);
    return length > 0 ? int(sums[0] - sums[2]) / (length * length) : 0;
}

int AuditUtils::CalculateAverageIntensity(const cv::Mat& picture, int length) {
    return length > 0 ? int(SumOfMiddle(picture, length)[0]) / (length * length) : 0;
}

}  // namespace Lumora
