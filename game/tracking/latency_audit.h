// Measures how long a change of colour takes through the whole pipeline.
#pragma once

namespace cv {
class Mat;
}

namespace Lumora::AuditUtils {

// How much redder than blue the middle `length` x `length` pixels of an RGBA picture are, on average.
int CalculateAverageDifference(const cv::Mat& picture, int length);
int CalculateAverageIntensity(const cv::Mat& picture, int length);  // of their first channel

}  // namespace Lumora::AuditUtils
