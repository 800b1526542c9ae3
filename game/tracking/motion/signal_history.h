// A signal over the last seconds, with statistics of its newest part and a plot for debug pictures.
#pragma once
#include <opencv2/core/types.hpp>

#include "game/tracking/motion/histories.h"

namespace cv {
class Mat;
}

namespace Lumora {

struct SignalItem {
    double val, frameTime;
};

class SignalHistory {
public:
    explicit SignalHistory(double historyTimeWindow = 3) : items_(historyTimeWindow) {}
    void AddNewItem(const SignalItem& item) { items_.Add(item.val, item.frameTime); }
    void AddNewVal(double val, double frameTime) { AddNewItem({val, frameTime}); }
    void UpdateCurrentFrameTime(double frameTime) { items_.UpdateCurrentFrameTime(frameTime); }

    // Over the values of the last `headTimeWindow`; by default over all.
    double AvgValue(double headTimeWindow = -1) const;  // 0 when there are none
    double SumValue(double headTimeWindow = -1) const;
    double MaxValue(double headTimeWindow = -1) const;  // NaN when there are none

    struct Difference {
        bool valid = false;
        double difference = 0;  // newest value minus the one before
        double previousFrameTime = 0;
    };
    Difference GetCurrentValDiff() const;  // valid if there is a value of the current frame and one before it

    // The newest value at the left edge, `valueMean` in the middle, `valueRange` from bottom to top.
    void DrawOnImage(cv::Mat& frame, const cv::Rect& rect, double valueRange, double valueMean,
                     const cv::Scalar& color) const;

private:
    std::vector<double> Head(double headTimeWindow) const;
    History<double> items_;
};

}  // namespace Lumora
