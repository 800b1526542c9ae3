/*
 * Takes each measured point through a predict and correct cycle and records the prediction, the
 * measurement and the corrected estimate. The filter is built from the first sample, so that it
 * starts at that place.
 */
#include "game/tracking/motion/kalman_filter.h"

namespace Lumora {

void KalmanFilter2D::Start(float x, float y) {
    filter_.emplace(4, 2, 0, CV_32F);  // state x, y, vx, vy; measured x, y
    // Each step adds vx to x and vy to y, so speeds are in units per sample and time plays no
    // part.
    filter_->transitionMatrix = (cv::Mat_<float>(4, 4) << 1, 0, 1, 0, 0, 1, 0, 1, 0, 0, 1, 0, 0, 0, 0, 1);
    cv::setIdentity(filter_->measurementMatrix);
    cv::setIdentity(filter_->processNoiseCov, processErrorCovariance_);
    cv::setIdentity(filter_->measurementNoiseCov, measurementErrorCovariance_);
    cv::setIdentity(filter_->errorCovPost, 0.1);
    filter_->statePre = (cv::Mat_<float>(4, 1) << x, y, 0, 0);
    // Assigning a cv::Mat shares its data; the clone keeps the two states apart.
    filter_->statePost = filter_->statePre.clone();
    measurement_ = cv::Mat::zeros(2, 1, CV_32F);
}

cv::Point2d KalmanFilter2D::PositionWithKalmanFilter(float x, float y) {
    auto point = [](const cv::Mat& state) { return cv::Point2d(state.at<float>(0), state.at<float>(1)); };
    auto keep = [](std::deque<cv::Point2d>& points, cv::Point2d point) {
        points.push_back(point);
        if (points.size() > 256) points.pop_front();
    };

    if (!filter_) Start(x, y);
    // Must come before correct, which adjusts this prediction. For the first sample both give the
    // sample itself, since the speed starts at 0.
    keep(predictedTrajectoryPoints, point(filter_->predict()));
    measurement_.at<float>(0) = x;
    measurement_.at<float>(1) = y;
    keep(cursorTrajectoryPoints, point(measurement_));
    keep(estimatedTrajectoryPoints, point(filter_->correct(measurement_)));
    return estimatedTrajectoryPoints.back();
}

engine::vec2 WrappedKalmanFilter2D::Filter(float x, float y, std::optional<float>) {
    cv::Point2d point = filter_.PositionWithKalmanFilter(x, y);
    return {float(point.x), float(point.y)};
}

}  // namespace Lumora
