#include "game/tracking/latency_audit.h"

#include <opencv2/core.hpp>

namespace Lumora {

int AuditUtils::CalculateAverageDifference(const cv::Mat& picture, int length) {
    const cv::Rect middle((picture.cols - length) / 2, (picture.rows - length) / 2, length, length);
    const cv::Rect inside = middle & cv::Rect({}, picture.size());
    if (inside.empty()) return 0;
    const cv::Scalar sums = cv::sum(picture(inside));
    return int(sums[0] - sums[2]) / (length * length);
}

}  // namespace Lumora
