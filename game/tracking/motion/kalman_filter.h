// A Kalman filter for a point that moves with a steady speed from sample to sample.
#pragma once
#include <deque>
#include <opencv2/video/tracking.hpp>

#include "game/tracking/motion/filters.h"

namespace Lumora {

class KalmanFilter2D {
public:
    explicit KalmanFilter2D(double processErrorCovariance = 1e-4, double measurementErrorCovariance = 0.1)
        : processErrorCovariance_(processErrorCovariance), measurementErrorCovariance_(measurementErrorCovariance) {}
    cv::Point2d PositionWithKalmanFilter(float x, float y);

    // The latest points, at most 256, oldest first.
    std::deque<cv::Point2d> predictedTrajectoryPoints, cursorTrajectoryPoints, estimatedTrajectoryPoints;

private:
    void Start(float x, float y);

    std::optional<cv::KalmanFilter> filter_;  // since the first sample
    cv::Mat measurement_;
    double processErrorCovariance_, measurementErrorCovariance_;
};

class WrappedKalmanFilter2D : public IFilter2D {
public:
    explicit WrappedKalmanFilter2D(KalmanFilter2D filter) : filter_(std::move(filter)) {}
    engine::vec2 Filter(float x, float y, std::optional<float> timestamp = {}) override;

private:
    KalmanFilter2D filter_;
};

}  // namespace Lumora
