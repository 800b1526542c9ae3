// Turns what cameras and films deliver into the pictures of the pipeline: RGBA, the bottom row first. Any thread.
#pragma once
#include <opencv2/core/mat.hpp>

namespace Lumora {

// Pictures that were not compressed.
struct RawFormat {
    int bytesPerPixel;  // in a row, not counting colours that follow the whole picture
    bool hasColorsBelow;
    int conversion;  // of OpenCV, to RGBA
};

// Throw when the bytes are no whole picture. Cameras leave out the tables that all of them share.
void DecodeJpeg(std::span<const uint8_t> jpeg, cv::Mat& frame);
void DecodeRaw(const RawFormat& format, std::span<const uint8_t> bytes, int width, int height, size_t bytesPerRow,
               cv::Mat& frame);

}  // namespace Lumora
