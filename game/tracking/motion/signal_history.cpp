/*
 * Answers questions about a time-stamped signal and plots it. The statistics share Head, which
 * copies out the newest values, while the difference and the plot read the history directly. All
 * of them rely on its order from new to old and measure age from the history's current frame time,
 * not from the newest item.
 */
#include "game/tracking/motion/signal_history.h"

#include <limits>
#include <numeric>
#include <opencv2/imgproc.hpp>

#include "game/tracking/image_utils.h"
#include "game/tracking/numeric.h"

namespace Lumora {

std::vector<double> SignalHistory::Head(double headTimeWindow) const {
    double oldest = headTimeWindow < 0 ? 0 : items_.CurrentFrameTime() - headTimeWindow;
    std::vector<double> values;
    for (auto& [value, time] : items_.ItemsFromNewToOld()) {
        // Stops at the first item that is too old, as those behind it are older still. At time 10
        // with a window of 0.5, an item from exactly 9.5 still counts.
        if (time < oldest) break;
        values.push_back(value);
    }
    return values;
}

double SignalHistory::AvgValue(double headTimeWindow) const {
    return BasicUtils::Average(Head(headTimeWindow));
}

double SignalHistory::SumValue(double headTimeWindow) const {
    auto values = Head(headTimeWindow);
    return std::accumulate(values.begin(), values.end(), 0.0);
}

double SignalHistory::MaxValue(double headTimeWindow) const {
    double most = std::numeric_limits<double>::quiet_NaN();
    for (double value : Head(headTimeWindow))
        if (std::isnan(most) || most < value) most = value;
    return most;
}

SignalHistory::Difference SignalHistory::GetCurrentValDiff() const {
    auto& items = items_.ItemsFromNewToOld();
    // If the frame time has moved on without a new value, the newest item is stale and the result
    // stays invalid.
    if (items.size() < 2 || std::abs(items[0].frameTime - items_.CurrentFrameTime()) >= 1e-9) return {};
    return {true, items[0].item - items[1].item, items[1].frameTime};
}

void SignalHistory::DrawOnImage(cv::Mat& frame, const cv::Rect& rect, double valueRange, double valueMean,
                                const cv::Scalar& color) const {
    BasicUtils::DrawBlackBackground(frame, rect, 0.5);
    double middle = rect.y + 0.5 * rect.height;
    cv::line(frame, cv::Point2d(rect.x, middle), cv::Point2d(rect.x + rect.width, middle), Colors::whiteColor);

    std::optional<cv::Point2d> previous;
    for (auto& [value, time] : items_.ItemsFromNewToOld()) {
        // Values beyond the range are held at the edge of the rectangle. With mean 0, range 2 and
        // a height of 100, a value of 0.5 lies 25 pixels above the middle; valueRange must not be
        // 0.
        double height = MathUtils::Clamp((value - valueMean) / valueRange, -0.5, 0.5) * rect.height;
        double age = (items_.CurrentFrameTime() - time) / items_.TimeWindow();
        cv::Point2d point(rect.x + age * rect.width, middle - height);
        if (previous) cv::line(frame, *previous, point, color, 1);
        previous = point;
    }
}

}  // namespace Lumora
